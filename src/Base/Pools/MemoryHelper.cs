namespace Morvek.Base;

/// <summary>Bytes of blocks that the block pools made, and bytes that they saved by handing out used ones.</summary>
public static class MemoryHelper
{
    static long _TotalAllocated;
    static long _TotalSaved;

    public static long TotalAllocated { get => _TotalAllocated; set => _TotalAllocated = value; }
    public static long TotalSaved { get => _TotalSaved; set => _TotalSaved = value; }
}
