/*
 * Reduces keys to the int that EnumInt32<T>.ToInt32 gives, so equality, hash and order agree.
 */
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Compares enumeration values as integers, for maps with such keys.</summary>
public struct EnumInt32Comparer<T> : IEqualityComparer<T>, IComparer<T>
{
    /// <summary>
    /// Boxed once for both interfaces. It must stay above the two fields that cast it: static
    /// initializers run in textual order, so below them both would be null.
    /// </summary>
    static readonly object s_boxed = new EnumInt32Comparer<T>();

    public static readonly IEqualityComparer<T> sharedInstance = (IEqualityComparer<T>)s_boxed;
    public static readonly IComparer<T> comparer = (IComparer<T>)s_boxed;

    public static IEqualityComparer<T> equalityComparer => sharedInstance;

    public readonly bool Equals(T? x, T? y) => EnumInt32<T>.ToInt32(x!) == EnumInt32<T>.ToInt32(y!);
    public readonly int GetHashCode(T obj) => EnumInt32<T>.ToInt32(obj);
    public readonly int Compare(T? x, T? y) => EnumInt32<T>.ToInt32(x!).CompareTo(EnumInt32<T>.ToInt32(y!));
}
