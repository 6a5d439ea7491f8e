using System;
using System.Collections;
using System.Reflection;
using Engine;
using Morvek.Core;
using Morvek.Core.Gfx;

namespace Launcher.Tests.Effects;

public sealed class ParticleSnapshotTests : IDisposable
{
    readonly GameObject _effect = new("Effect");
    readonly ParticleSystem _source, _target;

    public ParticleSnapshotTests()
    {
        TestHost.Get();
        _effect.AddComponent<VFXffectData>();
        (_source, _target) = (Add("Source"), Add("Target"));
    }

    public void Dispose() => EngineObject.DestroyImmediate(_effect);

    /// <summary>Each property of each module gets a value of its own, so that one which is forgotten or mixed up is seen.</summary>
    [Fact]
    public void A_system_that_is_made_from_a_record_has_all_settings_of_the_first()
    {
        int next = 0;
        foreach (FieldInfo module in typeof(ParticleSystem).GetFields())
        {
            if (module.Name != "subEmitters") Fill(module.GetValue(_source)!, ref next);
        }
        // No record tells of these.
        _source.textureSheetAnimation.sprites = [];
        _source.trigger.radiusScale = 1;
        _source.customData.SetMode(1, 2);
        _source.customData.SetColor(1, Color.red);
        ParticleSystemRenderer look = _source.GetComponent<ParticleSystemRenderer>()!, made = _target.GetComponent<ParticleSystemRenderer>()!;
        foreach (PropertyInfo property in Settings) property.SetValue(look, ValueOf(property.PropertyType, property.GetValue(look), ++next));
        (_source.randomSeed, _source.useAutoRandomSeed) = (7, false);
        (_source.tag, _source.gameObject.layer, _source.transform.localPosition) = ("MainCamera", 5, new Vector3(1, 2, 3));

        Describe(_source).ApplyTo(_target, false, null, null);

        foreach (FieldInfo module in typeof(ParticleSystem).GetFields())
        {
            if (module.Name == "subEmitters") continue;
            foreach (FieldInfo field in module.FieldType.GetFields())
            {
                if (field.FieldType.IsAssignableTo(typeof(IList))) continue;
                Assert.Equal((module.Name, field.Name, field.GetValue(module.GetValue(_source))),
                    (module.Name, field.Name, field.GetValue(module.GetValue(_target))));
            }
        }
        Assert.Equal((2, Color.red), (_target.customData.GetMode(1), _target.customData.GetColor(1).colorMax));
        Assert.All(Settings, property => Assert.Equal(property.GetValue(look), property.GetValue(made)));
        Assert.Equal((7u, false, "Source", "MainCamera", 5, new Vector3(1, 2, 3)),
            (_target.randomSeed, _target.useAutoRandomSeed, _target.name, _target.tag, _target.gameObject.layer, _target.transform.localPosition));
    }

    [Fact]
    public void A_module_without_a_record_is_off_and_all_bursts_come()
    {
        _target.noise.enabled = _target.subEmitters.enabled = true;
        _target.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = _source });
        _source.emission.SetBursts(new ParticleBurst[20]);
        _source.shape.enabled = false;
        Describe(_source).ApplyTo(_target, false, null, null);
        Assert.Equal((false, false, false, 0, 20),
            (_target.noise.enabled, _target.shape.enabled, _target.subEmitters.enabled, _target.subEmitters.subEmittersCount, _target.emission.burstCount));
    }

    [Fact]
    public void Systems_that_emit_others_find_them_by_their_place_in_the_effect()
    {
        (ParticleSystem first, ParticleSystem second) = (Add("First"), Add("Second"));
        _source.subEmitters.enabled = true;
        _source.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = first, type = ParticleSubEmitterType.Death, emitProbability = 0.5f });
        _source.subEmitters.AddSubEmitter(new ParticleSubEmitter());
        var record = new ParticleSystemData();
        record.CopyFrom(_source, true, [_source, first], null);
        for (int i = 0; i < 3; i++) _target.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = _source });

        record.ApplyTo(_target, true, [_target, second], null);

        Assert.Equal((true, 2), (_target.subEmitters.enabled, _target.subEmitters.subEmittersCount));
        ParticleSubEmitter emitter = _target.subEmitters.GetSubEmitter(0);
        Assert.Equal((second, ParticleSubEmitterType.Death, 0.5f), (emitter.system, emitter.type, emitter.emitProbability));
        Assert.Same(_source, _target.subEmitters.GetSubEmitter(1).system);
    }

    [Theory]
    [InlineData(ParticleRenderMode.Mesh, 0, new[] { 0, 1, 3, 4 })]
    [InlineData(ParticleRenderMode.Billboard, 0, new[] { 0, 3, 4 })]
    [InlineData(ParticleRenderMode.Billboard, 27, new[] { 0, 3, 4 })]
    [InlineData(ParticleRenderMode.Mesh, 7, new[] { 0, 1, 2 })]
    public void Only_meshes_have_normals(ParticleRenderMode mode, long mask, int[] streams)
    {
        var renderer = _target.GetComponent<ParticleSystemRenderer>()!;
        new ParticleSystemRendererData { renderMode = mode, vertexStreams = mask }.ApplyTo(renderer);
        System.Collections.Generic.List<ParticleVertexStream> active = [];
        renderer.GetActiveVertexStreams(active);
        Assert.Equal(streams, active.ConvertAll(static stream => (int)stream));
    }

    static ParticleSystemData Describe(ParticleSystem system)
    {
        var record = new ParticleSystemData();
        record.CopyFrom(system, false, null, null);
        return record;
    }

    static PropertyInfo[] Settings => Array.FindAll(
        typeof(ParticleSystemRenderer).GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly),
        static property => property.CanWrite);

    static void Fill(object module, ref int next)
    {
        foreach (FieldInfo field in module.GetType().GetFields())
        {
            next++;
            field.SetValue(module, field.Name == "enabled" ? true : ValueOf(field.FieldType, field.GetValue(module), next));
        }
    }

    static object? ValueOf(Type type, object? old, int number) => type switch
    {
        _ when old is bool was => !was,
        _ when old is float => number + 0.5f,
        _ when old is int => number,
        _ when old is Vector2 => new Vector2(number, 1),
        _ when old is Vector3 => new Vector3(number, 1, 2),
        _ when old is LayerMask => (LayerMask)number,
        _ when old is ParticleCurve => new ParticleCurve(number, number + 100),
        _ when old is ParticleColor => new ParticleColor(new Color(number, 0, 0, 1), Color.white),
        { IsEnum: true } => Enum.ToObject(type, 1),
        _ => old,
    };

    ParticleSystem Add(string name)
    {
        var owner = new GameObject(name);
        owner.SetActive(false);
        owner.transform.SetParent(_effect.transform, false);
        return owner.AddComponent<ParticleSystem>()!;
    }
}
