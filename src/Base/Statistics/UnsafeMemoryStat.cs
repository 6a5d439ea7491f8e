using System.Threading;

namespace Morvek.Base;

/// <summary>Bytes taken from the engine's native allocator and not freed.</summary>
public static class UnsafeMemoryStat
{
    static long _size;

    public static void Increment(long cb) => Interlocked.Add(ref _size, cb);
    public static void Decrement(long cb) => Interlocked.Add(ref _size, -cb);
    public static long GetSize() => Interlocked.Read(ref _size);
}
