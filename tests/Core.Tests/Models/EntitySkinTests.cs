/*
 * Checks which material caches an EntitySkin collects from a tree of models. AddModel builds the
 * tree by hanging each model on a slot object below its owner, and the constructor hook gives
 * every model a Materials component when the skin asks for its cache. The hook is static, so
 * Dispose clears it.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Game;
using Morvek.Gfx;

namespace Morvek.Tests.Models;

public sealed class EntitySkinTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose()
    {
        BaseMaterialsCache.ImpCtorHook = null;
        _objects.Dispose();
    }

    [Fact]
    public void A_skin_knows_the_materials_of_all_that_hangs_on_its_model()
    {
        BaseMaterialsCache.ImpCtorHook = static (go, _, _) => go.TryGetComponent(out Materials? known) ? known : go.AddComponent<Materials>();
        ModelInfoCache rider = AddModel("rider", null), sword = AddModel("sword", rider, "slot_r"), ghost = AddModel("ghost", rider, "slot_back");
        AddModel("gem", sword, "socket");
        AddModel("chain", ghost, "slot_1");
        // The hook finds this component and returns it. Being unmanaged, it keeps out the ghost
        // and also the chain that hangs on it.
        ghost.gameObject.AddComponent<Materials>().managed = false;

        Assert.Empty(new EntitySkin().GetMaterialsCache());
        var skin = new EntitySkin { m_ownerModelInfoCache = rider };
        Assert.Equal(["rider 0", "sword 8", "gem 0"], skin.GetMaterialsCache().Select(cache => $"{cache.name} {cache.subId}"));
    }

    ModelInfoCache AddModel(string name, ModelInfoCache? owner, string slot = "")
    {
        var model = _objects.Add(name).AddComponent<ModelInfoCache>();
        if (owner == null) return model;
        Transform place = _objects.Add(slot).transform;
        place.SetParent(owner.transform);
        model.transform.SetParent(place);
        // The slot must be listed with its owner as well as parented to it.
        owner.m_subSlots = [.. owner.m_subSlots ?? [], place];
        return model;
    }

    sealed class Materials : BaseMaterialsCache;
}
