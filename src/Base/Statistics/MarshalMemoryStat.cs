using System.Threading;

namespace Morvek.Base;

/// <summary>Bytes of native blocks that the program took from the process heap and has not freed.</summary>
public static class MarshalMemoryStat
{
    static long s_size;

    public static void IncrementHGlobal(long cb) => Interlocked.Add(ref s_size, cb);
    public static void DecrementHGlobal(long cb) => Interlocked.Add(ref s_size, -cb);
    public static long GetHGlobalSize() => Interlocked.Read(ref s_size);
}
