namespace Morvek.Base;

/// <summary>Changes the layer of an object and can put the old ones back.</summary>
public interface ILayerKeeper
{
    void SetLayer(int layer, bool recursive, int ignoreLayerMask);
    void ResetLayer(bool recursive, int ignoreLayerMask);
}
