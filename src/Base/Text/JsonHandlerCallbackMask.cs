using System;

namespace Morvek.Base;

/// <summary>Which events an <see cref="IJsonHandler"/> wants.</summary>
[Flags]
public enum JsonHandlerCallbackMask
{
    None = 0,
    OnNull = 0x1,
    OnBoolean = 0x2,
    OnInt = 0x4,
    OnUInt = 0x8,
    OnInt64 = 0x10,
    OnUInt64 = 0x20,
    OnDouble = 0x40,
    OnString = 0x80,
    OnStartObject = 0x100,
    OnKey = 0x200,
    /// <summary>
    /// Each event has a bit of its own, so wanted events combine with bitwise or.
    /// </summary>
    OnEndObject = 0x400,
    OnStartArray = 0x800,
    OnEndArray = 0x1000,
    /// <summary>
    /// Minus one sets all 32 bits, also those that no member names.
    /// </summary>
    All = -1,
    Default = All,
}
