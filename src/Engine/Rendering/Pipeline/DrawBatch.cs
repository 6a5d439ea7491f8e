namespace Engine;

/// <summary>Neighbours in draw order that share one draw call for each pass.</summary>
struct DrawBatch
{
    internal int FirstItem, ItemCount, Instances;
    /// <summary>Several for parts of one mesh that lie apart in it; those have one instance.</summary>
    internal int FirstRange, RangeCount;
    internal int MaterialOffset, ObjectOffset;
}
