using Morvek.Game;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>For the model of an entity, which the game's rules change.</summary>
public class MaterialFSM(EntitySkin? host, int capacity) : BaseMaterialFSM(0, capacity)
{
    public override void Refresh() => Refresh(host?.GetRootModelInfoCache());

    protected override bool OnInit(object? param)
    {
        if (host != null) m_allCaches = host.GetMaterialsCache();
        return base.OnInit(param);
    }
}
