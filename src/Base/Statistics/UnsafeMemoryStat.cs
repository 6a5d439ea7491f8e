using System.Threading;

namespace Morvek.Base;

/// <summary>Bytes taken from the engine's native allocator and not freed.</summary>
public static class UnsafeMemoryStat
{
    static long s_size;

    public static void Increment(long cb) => Interlocked.Add(ref s_size, cb);
    public static void Decrement(long cb) => Interlocked.Add(ref s_size, -cb);
    public static long GetSize() => Interlocked.Read(ref s_size);
}
