namespace Morvek.Base;

/// <summary>Bytes of blocks that the block pools made, and bytes that they saved by handing out used ones.</summary>
public static class MemoryHelper
{
    static long s_totalAllocated;
    static long s_totalSaved;

    public static long TotalAllocated { get => s_totalAllocated; set => s_totalAllocated = value; }
    public static long TotalSaved { get => s_totalSaved; set => s_totalSaved = value; }
}
