namespace Engine;

/// <summary>Layer settings of 2D physics, which the engine does not have; kept for programs that read them back.</summary>
public static class Physics2D
{
    static readonly LayerPairs s_ignored = new();

    public static void IgnoreLayerCollision(int layer1, int layer2, bool ignore = true) => s_ignored.Set(layer1, layer2, ignore);

    public static bool GetIgnoreLayerCollision(int layer1, int layer2) => s_ignored[layer1, layer2];
}
