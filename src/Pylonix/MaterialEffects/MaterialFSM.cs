/*
 * Feeds the base state machine from an entity's skin: its material caches on init, its root model
 * info on refresh.
 */
using Morvek.Game;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Drives the materials of an entity's model.</summary>
public class MaterialFSM(EntitySkin? host, int capacity) : BaseMaterialFSM(0, capacity)
{
    public override void Refresh() => Refresh(host?.GetRootModelInfoCache());

    protected override bool OnInit(object? param)
    {
        if (host != null) m_allCaches = host.GetMaterialsCache();
        return base.OnInit(param);
    }
}
