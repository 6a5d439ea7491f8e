namespace Engine;

/// <summary>Neighbours in draw order that share one draw call for each pass.</summary>
struct DrawBatch
{
    internal int FirstItem, ItemCount, Instances;
    internal DrawRange Range;
    internal int MaterialOffset, ObjectOffset;
}
