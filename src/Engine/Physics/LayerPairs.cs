namespace Engine;

/// <summary>For every pair of the 32 layers one bit, the same in both directions.</summary>
sealed class LayerPairs
{
    readonly int[] _masks = new int[32];

    internal bool this[int a, int b] => (_masks[a & 31] & (1 << b)) != 0;

    internal void Set(int a, int b, bool on)
    {
        Set(ref _masks[a & 31], b, on);
        Set(ref _masks[b & 31], a, on);
    }

    static void Set(ref int mask, int layer, bool on) => mask = on ? mask | 1 << layer : mask & ~(1 << layer);
}
