using System.Threading;

namespace Morvek.Base;

/// <summary>Counts ids up from 1, on any thread. Keep it in a static field and call it there: a copy counts on its own.</summary>
public struct ID32Generator
{
    public static ID32Generator Default;

    int s_gen;

    public ID32 GenerateUUID() => Interlocked.Increment(ref s_gen);
}
