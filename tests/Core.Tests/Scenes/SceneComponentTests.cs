/*
 * Tests a range of scene components, mostly by setting a few fields, stepping the host and reading
 * the result: transform modifiers, particle limits by level of detail, camera projections, trigger
 * events, timelines and the return of pooled objects. The tests do not depend on one another.
 * TestObjects creates the objects, offers the host that steps them, and clears up in Dispose. The
 * pooling test also changes the global debug switch and puts it back itself.
 */
using System;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Scenes;

public sealed class SceneComponentTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose() => _objects.Dispose();

    [Theory]
    [InlineData(0.25f, 1, 22.5f)]
    [InlineData(2, 4, 90)]
    [InlineData(-1, 0, 0)]
    public void A_transform_goes_a_part_of_the_way_to_its_source(float progress, float x, float degrees)
    {
        Transform from = _objects.Add().transform, to = _objects.Add().transform;
        from.SetPositionAndRotation(new Vector3(4, 0, 0), Quaternion.Euler(0, 90, 0));
        var modifier = _objects.Add<TransformModifier_Lerp>();
        modifier.m_progress = progress;

        // The target starts at the origin without rotation, so a progress of 0.25 gives x = 4 *
        // 0.25 = 1 and 90 * 0.25 = 22.5 degrees. Progress is held between 0 and 1: 2 ends at the
        // source and -1 does not move.
        Assert.True(modifier.PerformTransformModify(null, from, to, 0));
        Assert.Equal(x, to.position.x, 4);
        Assert.Equal(degrees, to.rotation.eulerAngles.y, 2);
    }

    [Fact]
    public void A_constant_source_counts_more_than_the_named_one()
    {
        Transform named = _objects.Add().transform, to = _objects.Add().transform;
        var modifier = _objects.Add<TransformModifier_Simple>();
        // Without a constant source the modifier declines, even though a named one is passed in.
        Assert.False(modifier.PerformTransformModify(null, named, to, 0));

        modifier.m_constantSource = _objects.Add().transform;
        // The named source stays at the origin, so a target at (1, 1, 1) can only have followed
        // the constant one.
        modifier.m_constantSource.position = Vector3.one;
        Assert.True(modifier.PerformTransformModify(null, named, to, 0));
        Assert.Equal(Vector3.one, to.position);
    }

    /// <summary>
    /// Three particle systems under one root. Each "o" refers to an object by its id, and each
    /// psIndex is a position in m_particleSystems, so Fire has lod 1 and 10 particles, Embers lod 2
    /// and 40, and Moth lod 3 and 1.
    /// </summary>
    const string Place = """
        {"objects": [
          {"id": 1, "name": "Place", "components": [{"type": "Morvek.Core.SceneVFXRoot, Morvek_Core", "f": {"m_particleSystems": [{"o": 2}, {"o": 3}, {"o": 4}],
            "m_particleSystemsInfo": [
              {"psIndex": 0, "lod": 1, "maxParticle": 10}, {"psIndex": 1, "lod": 2, "maxParticle": 40}, {"psIndex": 2, "lod": 3, "maxParticle": 1}]}}]},
          {"id": 2, "parent": 1, "name": "Fire", "components": [{"type": "Engine.ParticleSystem, Engine"}]},
          {"id": 3, "parent": 1, "name": "Embers", "components": [{"type": "Engine.ParticleSystem, Engine"}]},
          {"id": 4, "parent": 1, "name": "Moth", "components": [{"type": "Engine.ParticleSystem, Engine"}]}
        ]}
        """;

    /// <summary>
    /// A system is on when its lod is within the level, and its limit is scaled by the density.
    /// Level 2 at 0.5 gives 10 * 0.5 = 5 and 40 * 0.5 = 20, together 25, with Moth off. Level 0
    /// still shows lod 1, and a density of 1.5 counts as 1, so the full limits add up to 51.
    /// </summary>
    [Theory]
    [InlineData(0, 1, "10 - -", 10)]
    [InlineData(2, 0.5f, "5 20 -", 25)]
    [InlineData(7, 1.5f, "10 40 1", 51)]
    public void The_effects_of_a_place_are_as_rich_as_they_may_be(int level, float density, string limits, int sum)
    {
        ObjectDocument document = ObjectDocument.Parse(Encoding.UTF8.GetBytes(Place), "Place.prefab");
        SceneVFXRoot place = document.CreateTemplate().GetComponent<SceneVFXRoot>()!;
        document.Fill(null);
        place.particleDensity = density;
        place.SetLOD(level);
        Assert.Equal(sum, place.curMaxParticle);
        // Passing true also finds the systems that are switched off, which appear as a dash.
        Assert.Equal(limits, string.Join(' ',
            place.GetComponentsInChildren<ParticleSystem>(true).Select(static system => system.gameObject.activeSelf ? $"{system.main.maxParticles}" : "-")));

        // What the scene keeps off waits for somebody else.
        GameObject fire = place.transform.Find("Fire")!.gameObject;
        fire.SetActive(false);
        // Level 3 admits Fire with its lod of 1, so nothing but the SetActive above can be what
        // keeps it off.
        place.SetLOD(3);
        Assert.False(fire.activeSelf);
    }

    [Fact]
    public void Cameras_keep_their_picture()
    {
        GameObject owner = _objects.Add();
        var camera = owner.AddComponent<Camera>();
        // A ratio the screen is unlikely to have, so that the check shows CameraAutoAspector has
        // replaced it.
        camera.aspect = 5;
        owner.AddComponent<CameraAutoAspector>();
        var window = owner.AddComponent<PerspectiveOffCenterCamera>();
        (window.left, window.right) = (0, 0.6f);
        _objects.Host.Step(0.01);

        Assert.Equal((float)Screen.width / Screen.height, camera.aspect);
        // The corner of the window on the near plane is the corner of the picture.
        Vector3 corner = camera.projectionMatrix.MultiplyPoint(new Vector3(0.6f, 0.2f, -camera.nearClipPlane));
        // The camera looks along negative z, so a point at -nearClipPlane lies on the near plane,
        // which maps to -1. The right edge at 0.6 and the top at 0.2 map to 1; the top was not set
        // here, so 0.2 is what the component starts with.
        Assert.Equal((1f, 1f, -1f), (MathF.Round(corner.x, 4), MathF.Round(corner.y, 4), MathF.Round(corner.z, 4)));
        EngineObject.DestroyImmediate(window);
        // A window from 0 to 0.6 is off centre and gives m02 = (0.6 + 0) / (0.6 - 0) = 1. Zero
        // means that the ordinary projection returned with the component's end.
        Assert.Equal(0, camera.projectionMatrix.m02);
    }

    [Fact]
    public void Contacts_reach_listeners_elsewhere()
    {
        GameObject owner = _objects.Add();
        CollisionListener listener = CollisionListener.Get(owner)!;
        // The first Get put a listener on the bare object, and later calls must find that one
        // instead of adding another.
        Assert.Same(listener, CollisionListener.Get(owner));
        int entered = 0, left = 0;
        (listener.onTriggerEnter = new()).AddListener(_ => entered++);
        (listener.onTriggerExit = new()).AddListener(_ => left++);

        owner.AddComponent<SphereCollider>().isTrigger = true;
        GameObject visitor = _objects.Add();
        visitor.AddComponent<SphereCollider>();
        // The visitor is far away, then inside, then far away again, which makes one entry and one
        // exit. The first position matters: both objects are created at the origin and would
        // otherwise touch from the start.
        foreach (float x in (ReadOnlySpan<float>)[100, 0, 100])
        {
            visitor.transform.position = new Vector3(x, 0, 0);
            _objects.Host.Step(0.05);
        }
        Assert.Equal((1, 1), (entered, left));
    }

    [Fact]
    public void Time_comes_from_the_nearest_timeline_that_lives()
    {
        GameObject parent = _objects.Add(), child = _objects.Add();
        child.transform.SetParent(parent.transform);
        parent.AddComponent<Timeline>().mode = TimelineMode.Local;
        parent.AddComponent<LocalClock>().localTimeScale = 0.5f;
        child.AddComponent<TimelineChild>();

        // The parent has a timeline of its own, the child reaches that one through TimelineChild,
        // and the third object has none and runs at the plain scale of 1.
        TimelineWrapper? own = TimelineWrapper.Allocate(parent), above = TimelineWrapper.Allocate(child), none = TimelineWrapper.Allocate(_objects.Add());
        _objects.Host.Step(0.1);
        Assert.Equal((0.5f, 0.5f, 1f), (own.timeScale, above.timeScale, none.timeScale));
        Assert.Equal(Time.deltaTime / 2, above.deltaTime, 5);

        // The wrappers outlive the timeline and must fall back to the engine's time instead of
        // reading a destroyed component.
        EngineObject.DestroyImmediate(parent.GetComponent<Timeline>()!);
        Assert.Equal((1f, Time.time), (above.timeScale, own.time));
        // Free takes the wrapper by reference and sets the variable to null, so that it cannot be
        // used after its return.
        TimelineWrapper.Free(ref own);
        TimelineWrapper.Free(ref above);
        TimelineWrapper.Free(ref none);
        Assert.Null(own);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_object_given_to_a_wrong_pool_goes_home_and_developers_hear_of_it(bool debug)
    {
        bool before = UDebug.SetEnable(debug, false);
        GameObjectPool.Create();
        SpawnPool home = GameObjectPool.GetPool(PoolName.Default), wrong = GameObjectPool.GetPool(PoolName.VFX);
        HandleRef<AssetObject> template = AssetObject.New(_objects.Add<Pooled>().gameObject, "pooled", null, AssetLoadFlag.None);
        Transform instance = AssetLoader.PoolInstantiate("pooled", template, home, AssetLoadOption.InstantiatePrefab, 1, null, "")!;
        using var log = new LogNotes();
        // The scope makes the wrong pool the current one while the instance is told that it was
        // despawned. The instance must still find its way back to home, with or without debug
        // mode.
        using (new SpawnPool.Scope(wrong, null)) instance.GetComponent<Pooled>()!.OnDespawned();
        // Restored before the checks, so that a failing one does not leave the switch changed for
        // other tests.
        UDebug.SetEnable(before, false);

        Assert.Equal(debug ? 1 : 0, log.Count("into incorrect SpawnPool 'VFXPool', correct pool is 'DefaultPool'"));
        Assert.False(home.IsSpawned(instance));
        home.RemoveUnusedPool("pooled");
    }

    /// <summary>
    /// Adds nothing of its own, so what runs is the despawning of SpawnableBehaviour.
    /// </summary>
    sealed class Pooled : SpawnableBehaviour;
}
