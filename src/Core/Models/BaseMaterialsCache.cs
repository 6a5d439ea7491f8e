using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Knows the materials of a model, so that effects can change them and take that back.</summary>
public abstract class BaseMaterialsCache : CachedBehaviour
{
    public delegate BaseMaterialsCache? ImpCtorHookFunc(GameObject go, string? type, object? userData);

    /// <summary>Makes or finds the cache of an object; installed by whoever draws models.</summary>
    public static ImpCtorHookFunc? ImpCtorHook;

    int m_subId;
    bool? m_managed;

    /// <summary>The model's own cache has 0, that of a model in one of its slots the slot's id.</summary>
    public int subId
    {
        get => m_subId;
        set => m_subId = value;
    }

    public int subIdMask => 1 << m_subId;

    /// <summary>Whether effects may change these materials. The first answer holds.</summary>
    public virtual bool managed
    {
        get => m_managed ?? true;
        set => m_managed ??= value;
    }

    public static BaseMaterialsCache? Require(GameObject go, string? type, object? userData) => ImpCtorHook?.Invoke(go, type, userData);
}
