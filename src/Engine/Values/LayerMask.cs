namespace Engine;

/// <summary>One bit per layer; 0 is none, -1 all.</summary>
public partial struct LayerMask
{
    public int value;

    /// <summary>The mask of one layer. An unknown layer, -1, gives bit 31.</summary>
    public static LayerMask Of(int layer) => 1 << (layer & 31);

    public readonly bool Contains(int layer) => (value & 1 << (layer & 31)) != 0;

    public static implicit operator int(LayerMask mask) => mask.value;
    public static implicit operator LayerMask(int value) => new() { value = value };

    public override readonly string ToString() => value.ToString();
}
