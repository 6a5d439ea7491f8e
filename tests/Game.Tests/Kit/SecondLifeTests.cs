using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

/// <summary>Several parts of the game change a model, and each takes back what it knows of. The next user gets it as a new one is, in any case.</summary>
public sealed class SecondLifeTests : IDisposable
{
    enum Deed { Quality, Moment, GraphicLayer, KeepLayer, Wear, TakeOff, OwnMaterials, SharedMaterials, Glow, EndGlow, Freeze, Pass }

    readonly record struct Step(Deed Do, int Value);

    readonly SceneParts _shelf = new();
    readonly Material _skin = New("skin"), _gold = New("gold");

    public SecondLifeTests()
    {
        MaterialsCache.InstallHook();
        GameObjectPool.Create();
    }

    public void Dispose()
    {
        ModelInfoCache.globalVFXLOD = ModelInfoCache.VFXLOD_Max;
        _shelf.Dispose();
        foreach (Material made in (Material[])[_skin, _gold]) EngineObject.DestroyImmediate(made);
    }

    [Fact]
    public void A_model_out_of_its_pool_is_like_a_new_one_whatever_was_done_to_it()
    {
        Deed[] deeds = Enum.GetValues<Deed>();
        RandomSteps.Check(400, 8, random => new Step(deeds[random.Next(deeds.Length)], random.Next(4)), Play);
    }

    string? Play(IReadOnlyList<Step> steps)
    {
        SpawnPool pool = GameObjectPool.GetPool("Models", false);
        HandleRef<AssetObject> record = AssetObject.New(MakeTemplate(), "model", typeof(GameObject), AssetLoadFlag.None);
        Transform Spawn() => AssetLoader.PoolInstantiate("model", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, "")!;
        ModelInfoCache.globalVFXLOD = ModelInfoCache.VFXLOD_Max;
        Transform model = Spawn();
        foreach (Step step in steps) Do(model, step);
        pool.Despawn(model, true, false);
        ModelInfoCache.globalVFXLOD = ModelInfoCache.VFXLOD_Max;
        (string again, string fresh) = (Look(Spawn()), Look(Spawn()));
        EngineObject.DestroyImmediate(pool.gameObject);
        return again == fresh ? null : $"{again}\nin place of\n{fresh}\nafter {string.Join(", ", steps.Select(static step => $"{step.Do} {step.Value}"))}";
    }

    void Do(Transform model, Step step)
    {
        ModelInfoCache info = model.GetComponent<ModelInfoCache>()!;
        BaseMaterialFSM look = model.GetComponent<MaterialFSMProxy>()!.fsm;
        GOU_MaterialCache materials = model.GetComponent<GOU_MaterialCache>()!;
        switch (step.Do)
        {
            case Deed.Quality: ModelInfoCache.globalVFXLOD = step.Value; break;
            case Deed.Moment: info.SetAnimVfxActive("run", step.Value < 2); break;
            case Deed.GraphicLayer: info.SetGraphicLayer(8 + step.Value); break;
            case Deed.KeepLayer: EngineUtils.RequireComponent<GOU_LayerKeeper>(model.gameObject)!.SetLayer(step.Value == 0 ? null : 12 + step.Value, true, 0); break;
            case Deed.Wear: model.GetComponent<GOU_MaterialSwitcher>()!.DoMaterialSwitch("gold"); break;
            case Deed.TakeOff: model.GetComponent<GOU_MaterialSwitcher>()!.Revert(); break;
            case Deed.OwnMaterials: materials.CloneAllSourceMaterials(); break;
            case Deed.SharedMaterials: materials.UnloadAll(step.Value < 2); break;
            case Deed.Glow: look.SetProperty(Shader.PropertyToID("_Glow"), 1f, -1); break;
            case Deed.EndGlow: look.Revert(-1); break;
            case Deed.Freeze: info.m_clock!.localTimeScale = step.Value; break;
            case Deed.Pass: _shelf.Host.Step(0.3); break;
        }
    }

    static string Look(Transform model) => string.Join("; ", model.GetComponentsInChildren<Transform>(true).Select(part =>
    {
        Renderer? renderer = part.GetComponent<Renderer>();
        return $"{(part == model ? "" : part.name)} {part.gameObject.activeSelf} {part.gameObject.layer} {part.GetComponent<LocalClock>()?.localTimeScale} "
            + string.Join(",", renderer?.sharedMaterials.Select(static material => material == null ? "gone" : $"{material.name} {material.instanceId}") ?? []);
    }));

    GameObject MakeTemplate()
    {
        var model = new GameObject("model") { layer = 3 };
        model.transform.SetParent(_shelf.Object.transform);
        MeshRenderer body = AddPart("body").AddComponent<MeshRenderer>()!;
        body.sharedMaterial = _skin;
        ParticleSystem[] effects = [.. ((string[])["level_1", "level_2"]).Select(level => AddPart(level).AddComponent<ParticleSystem>()!)];
        ModelInfoCache info = model.AddComponent<ModelInfoCache>()!;
        (info.m_particleSystems, info.m_particleSystemsInfo, info.m_clock) = (effects, new VFXInfo_PS[effects.Length], model.AddComponent<LocalClock>());
        for (int i = 0; i < effects.Length; i++) info.m_particleSystemsInfo[i].Init(i, effects[i], model.transform);
        info.m_animVfxInfos = [new AnimVfxInfo { groupName = "run", animVfxs_Level0 = [effects[1].gameObject] }];
        GOU_MaterialCache.MaterialGroup slots = new() { count = 1, first = new(0, true, _skin, null) };
        GOU_MaterialCache materials = SceneParts.Add<GOU_MaterialCache>(
            model, ("m_materialBindings", new List<GOU_MaterialCache.MaterialBinding> { new() { renderer = body, materials = slots } }));
        SceneParts.Add<GOU_MaterialSwitcher>(model, ("m_materialCache", materials), ("m_switchGroups", new List<GOU_MaterialSwitcher.SwitchGroup>
        {
            new() { name = "gold", values = [new() { renderer = body, material = _gold }] },
        }));
        model.AddComponent<MaterialFSMProxy>();
        return model;

        GameObject AddPart(string name)
        {
            var part = new GameObject(name) { layer = 4 };
            part.transform.SetParent(model.transform);
            return part;
        }
    }

    static Material New(string name) => new(Shader.Find("Sprites/Default") ?? Shader.Find("Unlit/Color")!) { name = name };
}
