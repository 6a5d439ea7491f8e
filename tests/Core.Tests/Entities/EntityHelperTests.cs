/*
 * Checks two helpers for entities: a synchronizer that copies the time scale of one clock to
 * another, and a skin that gathers the material caches of a model and of the models in its slots.
 * The objects live in a TestObjects that is disposed after each test. The hook that makes material
 * caches is static, so Dispose clears it too.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Game;
using Morvek.Gfx;

namespace Morvek.Tests.Entities;

public sealed class EntityHelperTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose()
    {
        BaseMaterialsCache.ImpCtorHook = null;
        _objects.Dispose();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_clock_follows_another_one_until_one_of_them_is_gone(bool inPhysicsStep)
    {
        LocalClock source = _objects.Add<LocalClock>(), target = _objects.Add<LocalClock>();
        var synchronizer = _objects.Add<LocalClockAutoSynchronizer>();
        source.localTimeScale = 0.5f;
        synchronizer.Bind(source, target, inPhysicsStep);
        Assert.Equal(0.5f, target.localTimeScale);

        source.localTimeScale = 3;
        _objects.Host.Step(0.05);
        Assert.Equal(3, target.localTimeScale);

        // Without its source the target keeps the last scale of 3, and the synchronizer switches
        // itself off.
        EngineObject.DestroyImmediate(source);
        _objects.Host.Step(0.05);
        Assert.Equal((3f, false), (target.localTimeScale, synchronizer.enabled));
        // A clock can't follow itself, so this binding leaves the synchronizer off.
        synchronizer.Bind(target, target, inPhysicsStep);
        Assert.False(synchronizer.enabled);
    }

    [Fact]
    public void A_skin_knows_the_materials_of_all_that_hangs_on_its_model()
    {
        // A cache that is there already is handed out again; otherwise the setting managed = false
        // on ghost would be lost.
        BaseMaterialsCache.ImpCtorHook = static (go, _, _) => go.TryGetComponent(out Materials? known) ? known : go.AddComponent<Materials>();
        ModelInfoCache rider = AddModel("rider", null), sword = AddModel("sword", rider, "slot_r"), ghost = AddModel("ghost", rider, "slot_back");
        AddModel("gem", sword, "socket");
        AddModel("chain", ghost, "slot_1");
        ghost.gameObject.AddComponent<Materials>().managed = false;

        Assert.Empty(new EntitySkin().GetMaterialsCache());
        var skin = new EntitySkin { m_ownerModelInfoCache = rider };
        // The list runs from owner to slot. ghost is not managed and is left out together with
        // chain, which hangs on it. The sword in "slot_r" gets subId 8.
        Assert.Equal(["rider 0", "sword 8", "gem 0"], skin.GetMaterialsCache().Select(cache => $"{cache.name} {cache.subId}"));
    }

    /// <summary>
    /// Hangs a model on its owner by way of a slot object, and enters the slot in m_subSlots, which
    /// may still be null.
    /// </summary>
    ModelInfoCache AddModel(string name, ModelInfoCache? owner, string slot = "")
    {
        var model = _objects.Add(name).AddComponent<ModelInfoCache>();
        if (owner == null) return model;
        Transform place = _objects.Add(slot).transform;
        place.SetParent(owner.transform);
        model.transform.SetParent(place);
        owner.m_subSlots = [.. owner.m_subSlots ?? [], place];
        return model;
    }

    sealed class Materials : BaseMaterialsCache;
}
