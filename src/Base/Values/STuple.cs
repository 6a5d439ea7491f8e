/*
 * Bundles two to six values of unrelated types into one struct, so that they travel as a single
 * argument. The primary constructor parameters only initialise the public fields, and the
 * properties return what those fields hold at the time of the call. Copying a struct copies its
 * fields, so a write to one copy does not reach another.
 */
namespace Morvek.Base;

/// <summary>A plain group of values, for handing several of them to a callback that captures nothing.</summary>
public struct STuple<T1, T2>(T1 item1, T2 item2)
{
    /// <summary>
    /// Writable in place, and Item1 then shows the new value. A default instance has not run the
    /// constructor: STuple&lt;int, string&gt; then holds 0 and null.
    /// </summary>
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;

    /// <summary>
    /// Being readonly, the getter can be called through an in parameter or a readonly field without
    /// a defensive copy of the struct.
    /// </summary>
    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
}

/// <inheritdoc cref="STuple{T1,T2}"/>
public struct STuple<T1, T2, T3>(T1 item1, T2 item2, T3 item3)
{
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;
    public T3 m_Item3 = item3;

    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
    public readonly T3 Item3 => m_Item3;
}

/// <inheritdoc cref="STuple{T1,T2}"/>
public struct STuple<T1, T2, T3, T4>(T1 item1, T2 item2, T3 item3, T4 item4)
{
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;
    public T3 m_Item3 = item3;
    public T4 m_Item4 = item4;

    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
    public readonly T3 Item3 => m_Item3;
    public readonly T4 Item4 => m_Item4;
}

/// <inheritdoc cref="STuple{T1,T2}"/>
public struct STuple<T1, T2, T3, T4, T5>(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5)
{
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;
    public T3 m_Item3 = item3;
    public T4 m_Item4 = item4;
    public T5 m_Item5 = item5;

    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
    public readonly T3 Item3 => m_Item3;
    public readonly T4 Item4 => m_Item4;
    public readonly T5 Item5 => m_Item5;
}

/// <inheritdoc cref="STuple{T1,T2}"/>
public struct STuple<T1, T2, T3, T4, T5, T6>(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6)
{
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;
    public T3 m_Item3 = item3;
    public T4 m_Item4 = item4;
    public T5 m_Item5 = item5;
    public T6 m_Item6 = item6;

    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
    public readonly T3 Item3 => m_Item3;
    public readonly T4 Item4 => m_Item4;
    public readonly T5 Item5 => m_Item5;
    public readonly T6 Item6 => m_Item6;
}

/// <inheritdoc cref="STuple{T1,T2}"/>
public struct SArray<T1, T2, T3, T4, T5>(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5)
{
    /// <summary>
    /// The same layout as the STuple of five, but a type of its own: neither converts to the other,
    /// the items may differ in type, and there is no indexer.
    /// </summary>
    public T1 m_Item1 = item1;
    public T2 m_Item2 = item2;
    public T3 m_Item3 = item3;
    public T4 m_Item4 = item4;
    public T5 m_Item5 = item5;

    public readonly T1 Item1 => m_Item1;
    public readonly T2 Item2 => m_Item2;
    public readonly T3 Item3 => m_Item3;
    public readonly T4 Item4 => m_Item4;
    public readonly T5 Item5 => m_Item5;
}
