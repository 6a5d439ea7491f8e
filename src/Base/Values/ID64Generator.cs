using System.Threading;

namespace Morvek.Base;

/// <summary>Counts ids up from 1, on any thread. Keep it in a static field and call it there: a copy counts on its own.</summary>
public struct ID64Generator
{
    public static ID64Generator Default;

    long s_gen;

    public ID64 GenerateUUID() => Interlocked.Increment(ref s_gen);
}
