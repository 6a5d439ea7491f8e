using System;

namespace NativeLua;

/// <summary>What a script sees and changes beyond its own environment. Without any flag it runs on the globals themselves.</summary>
[Flags]
public enum EnvType
{
    None = 0,
    /// <summary>Reads the globals where it has no value of its own.</summary>
    GRead = 1,
    Read = 2,
    DisableRead = 4,
    /// <summary>Keeps what it defines to itself.</summary>
    Write = 8,
    /// <summary>Defines nothing new.</summary>
    DisableWrite = 16,
    Default = GRead | Write,
}
