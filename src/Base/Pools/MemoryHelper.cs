namespace Morvek.Base;

/// <summary>Bytes of blocks that the block pools made, and bytes that they saved by handing out used ones.</summary>
public static class MemoryHelper
{
    public static long TotalAllocated { get; set; }
    public static long TotalSaved { get; set; }
}
