using System.Collections.Generic;
using Morvek.Core;
using Morvek.Gfx;

namespace Morvek.Game;

/// <summary>Leads from an entity of the game to the materials of its model.</summary>
public class EntitySkin
{
    public ModelInfoCache? m_ownerModelInfoCache;

    public virtual ModelInfoCache? GetRootModelInfoCache() => m_ownerModelInfoCache;

    /// <summary>The material caches of the model and of all models in its slots.</summary>
    public virtual List<BaseMaterialsCache> GetMaterialsCache()
    {
        if (m_ownerModelInfoCache == null) return [];
        var caches = new List<BaseMaterialsCache>(1);
        m_ownerModelInfoCache.FillSubsTo(caches);
        return caches;
    }
}
