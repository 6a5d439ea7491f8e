using System;

namespace Engine;

/// <summary>
/// Order of draws, the more important first: solid before blended, sorting layer, order in the layer, queue; then solid
/// things in coarse steps from front to back with equal materials and meshes together, blended ones exactly from back to front.
/// Blended things in one place keep the order of their renderers' creation, so that they never change places by themselves.
/// </summary>
readonly struct SortKey(ulong first, ulong second, int item) : IComparable<SortKey>
{
    /// <summary>Queues up to here are drawn before the sky.</summary>
    internal const int LastSolidQueue = 2500;

    internal int Item => item;

    /// <summary>Behind everything solid, before everything blended.</summary>
    internal static SortKey Sky(int item) => new((1ul << 63) - 1, 0, item);

    internal static SortKey Of(int item, int queue, int layer, int order, float distance, int renderer, int material, int mesh)
    {
        bool blended = queue > LastSolidQueue;
        uint depth = BitConverter.SingleToUInt32Bits(MathF.Max(0, distance));
        ulong first = (blended ? 1ul << 63 : 0) | (ulong)(ushort)(layer + 0x8000) << 47 | (ulong)(ushort)(order + 0x8000) << 31 | (ulong)(uint)queue << 18;
        return blended
            ? new SortKey(first, (ulong)~depth << 32 | (uint)renderer, item)
            : new SortKey(first | depth >> 23, (ulong)(uint)material << 32 | (uint)mesh, item);
    }

    public int CompareTo(SortKey other)
    {
        int order = first.CompareTo(other.First);
        if (order == 0) order = second.CompareTo(other.Second);
        return order != 0 ? order : item.CompareTo(other.Item);
    }

    ulong First => first;
    ulong Second => second;
}
