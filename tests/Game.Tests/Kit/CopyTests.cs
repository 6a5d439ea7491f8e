/*
 * Changes an object through a component that can undo the change, copies it in that changed state
 * and has the copy go back. The copy starts out with the change, so its component must not take
 * what it finds for the object's own state. The constructor sets the state to return to: the wood
 * material, s_home and layer 2. Copy leaves its result in _copy, which Dispose destroys.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Modules.MotionImpulse;
using ZUVovadar;
using Binding = ZUVovadar.GOU_MaterialCache.MaterialBinding;
using Pair = ZUVovadar.GOU_MaterialCache.MaterialPair;

namespace PlumeGame.Tests.Kit;

/// <summary>Somebody copies an object while its components hold it aside of how it was.</summary>
public sealed class CopyTests : IDisposable
{
    static readonly Vector3 s_home = new(1, 2, 3);

    readonly SceneParts _scene = new();
    readonly MeshRenderer _renderer;
    readonly Material _wood = new(Shader.Find("Sprites/Default")!), _ice = new(Shader.Find("Sprites/Default")!);
    GameObject? _copy;

    public CopyTests()
    {
        _renderer = _scene.Object.AddComponent<MeshRenderer>();
        (_renderer.sharedMaterial, _scene.Object.transform.position, _scene.Object.layer) = (_wood, s_home, 2);
    }

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_copy);
        _scene.Dispose();
        // The renderers that use the materials are gone by now.
        EngineObject.DestroyImmediate(_wood);
        EngineObject.DestroyImmediate(_ice);
    }

    /// <summary>
    /// Call it while the component holds the change, since Instantiate takes the object as it
    /// stands.
    /// </summary>
    T Copy<T>() where T : Component
    {
        _copy = EngineObject.Instantiate(_scene.Object);
        return _copy.GetComponent<T>()!;
    }

    [Fact]
    public void A_copy_gets_back_to_its_layer()
    {
        GOU_LayerKeeper keeper = _scene.Add<GOU_LayerKeeper>();
        keeper.SetLayer(5, true, 0);
        Copy<GOU_LayerKeeper>().ResetLayer(true, 0);
        // The original keeps 5, so the reset reached the copy alone.
        Assert.Equal((5, 2), (_scene.Object.layer, _copy!.layer));
    }

    [Fact]
    public void A_copy_gets_back_what_was_switched_off()
    {
        GOU_CustomTag tag = _scene.Add<GOU_CustomTag>();
        var targets = new List<GOU_BehaviourGroupMask.ComponentMask> { new() { behaviour = tag, initialState = true, flipMode = true, mask = 1 } };
        _scene.Add<GOU_BehaviourGroupMask>(("m_targets", targets)).ApplyMask(1);
        GOU_BehaviourGroupMask mask = Copy<GOU_BehaviourGroupMask>();
        // Read before Revert: a copy that had never been switched off would otherwise pass as
        // well.
        bool isOff = !mask.GetComponent<GOU_CustomTag>()!.enabled;
        mask.Revert();
        Assert.Equal((true, true), (isOff, mask.GetComponent<GOU_CustomTag>()!.enabled));
    }

    [Fact]
    public void A_copy_gets_back_to_its_materials()
    {
        // Wood is entered as the material of slot 0, and the switch below puts ice in its place.
        var slot = new GOU_MaterialCache.MaterialGroup { count = 1, first = new Pair(0, true, _wood, null) };
        var cache = _scene.Add<GOU_MaterialCache>(("m_materialBindings", new List<Binding> { new() { renderer = _renderer, materials = slot } }));
        _scene.Add<GOU_MaterialSwitcher>(("m_materialCache", cache), ("m_switchGroups", new List<GOU_MaterialSwitcher.SwitchGroup>
        {
            new() { name = "Frozen", values = [new() { renderer = _renderer, material = _ice, index = 0 }] },
        })).DoMaterialSwitch("Frozen");
        GOU_MaterialSwitcher copy = Copy<GOU_MaterialSwitcher>();
        Material? before = copy.GetComponent<MeshRenderer>()!.sharedMaterial;
        copy.Revert();
        Assert.Equal((_ice, _wood), (before, copy.GetComponent<MeshRenderer>()!.sharedMaterial));
    }

    [Fact]
    public void A_copy_gets_back_to_its_place()
    {
        // A constant noise and an envelope that holds forever keep the push alive while the object
        // is copied.
        var noise = DataAsset.Create<MotionNoiseSettings>();
        noise.PositionNoise = [new() { X = new() { Amplitude = 2, Constant = true } }];
        GOU_MotionImpulseListener listener = _scene.Add<GOU_MotionImpulseListener>();
        _scene.Appear();
        GOU_MotionImpulseListener.ImpulseDefine push = new() { rawSignal = noise, propagationSpeed = 0, timeEnvelope = new() { m_HoldForever = true } };
        listener.Impulse(push, Vector3.zero, 1, null, 0, false, false, 0);
        for (int i = 0; i < 3; i++) _scene.Host.Step(0.1);
        Transform copy = Copy<Transform>();
        Vector3 before = copy.position;
        _scene.Host.Step(0.1);
        // Makes sure that the copy began out of place, for otherwise being at home would prove
        // nothing.
        Assert.NotEqual(s_home, before);
        Assert.Equal(s_home, copy.position);
    }
}
