namespace Morvek.Collections;

/// <summary>The table sizes that a <see cref="Fx.Dictionary{TKey,TValue}"/> grows through.</summary>
static class Hashtable
{
    static readonly int[] s_primes =
    [
        11, 19, 37, 73, 109, 163, 251, 367, 557, 823, 1237, 1861, 2777, 4177, 6247, 9371, 14057, 21089, 31627, 47431,
        71143, 106721, 160073, 240101, 360163, 540217, 810343, 1215497, 1823231, 2734867, 4102283, 6153409, 9230113,
        13845163,
    ];

    /// <summary>The first table size of at least x; beyond the table a prime near x, which may lie up to two below it.</summary>
    internal static int ToPrime(int x)
    {
        foreach (int prime in s_primes)
            if (prime >= x) return prime;
        return CalcPrime(x);
    }

    internal static int CalcPrime(int x)
    {
        for (int candidate = (x & ~1) - 1; candidate < int.MaxValue; candidate += 2)
            if (TestPrime(candidate)) return candidate;
        return x;
    }

    internal static bool TestPrime(int x) => Fx.HashHelpers.IsPrime(x);
}
