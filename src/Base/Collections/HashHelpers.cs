using System;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

/// <summary>The table sizes of a <see cref="HashSet{T}"/>, and the bucket arithmetic that both hash containers share.</summary>
static class HashHelpers
{
    internal static readonly int[] primes =
    [
        3, 7, 11, 17, 23, 29, 37, 47, 59, 71, 89, 107, 131, 163, 197, 239, 293, 353, 431, 521, 631, 761, 919, 1103, 1327,
        1597, 1931, 2333, 2801, 3371, 4049, 4861, 5839, 7013, 8419, 10103, 12143, 14591, 17519, 21023, 25229, 30293,
        36353, 43627, 52361, 62851, 75431, 90523, 108631, 130363, 156437, 187751, 225307, 270371, 324449, 389357, 467237,
        560689, 672827, 807403, 968897, 1162687, 1395263, 1674319, 2009191, 2411033, 2893249, 3471899, 4166287, 4999559,
        5999471, 7199369,
    ];

    internal static int GetPrime(int min)
    {
        foreach (int prime in primes)
            if (prime >= min) return prime;
        for (int candidate = min | 1; candidate < int.MaxValue; candidate += 2)
            if (IsPrime(candidate)) return candidate;
        return min;
    }

    internal static bool IsPrime(int candidate)
    {
        if ((candidate & 1) == 0) return candidate == 2;
        int limit = (int)Math.Sqrt(candidate);
        for (int divisor = 3; divisor <= limit; divisor += 2)
            if (candidate % divisor == 0) return false;
        return true;
    }

    /// <summary>
    /// What a container keeps of the comparer that it was given. Null stands for the equality of a value type itself, which the
    /// compiler inlines below, as it could not through an interface.
    /// </summary>
    internal static Sys.IEqualityComparer<T>? Kept<T>(Sys.IEqualityComparer<T>? given)
    {
        if (typeof(T).IsValueType) return ReferenceEquals(given, Sys.EqualityComparer<T>.Default) ? null : given;
        return given ?? (typeof(T) == typeof(string) ? (Sys.IEqualityComparer<T>)(object)TextComparer.Instance : Sys.EqualityComparer<T>.Default);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static int Hash<T>(Sys.IEqualityComparer<T>? kept, T key) =>
        typeof(T).IsValueType && kept == null ? Sys.EqualityComparer<T>.Default.GetHashCode(key!) : kept!.GetHashCode(key!);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static bool AreEqual<T>(Sys.IEqualityComparer<T>? kept, T x, T y) =>
        typeof(T).IsValueType && kept == null ? Sys.EqualityComparer<T>.Default.Equals(x, y) : kept!.Equals(x, y);

    /// <summary>
    /// The bucket of a hash. The multiplication spreads keys that have a factor in common with the size, which a remainder
    /// would put into few buckets.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static uint Bucket(int hash, int size) => (uint)((ulong)((uint)hash * 0x9E3779B1) * (uint)size >> 32);

    internal static ulong Reciprocal(int size) => ulong.MaxValue / (uint)size + 1;

    /// <summary>The remainder of a hash that is not negative, by two multiplications instead of a division.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static uint Remainder(int hash, int size, ulong reciprocal) => (uint)(((reciprocal * (uint)hash >> 32) + 1) * (uint)size >> 32);
}
