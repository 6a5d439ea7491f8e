/*
 * Times the colour effects of 100 models per frame against setting a colour on 100 bare materials.
 * SetUp builds three separate sets, so the benchmarks do not touch each other's objects: plain
 * materials, models with a frozen and a poisoned effect, and models with a frozen and a flickering
 * one. The effects are started once, in MakeModel, and the benchmarks only advance them.
 */
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;

namespace Bench;

/// <summary>One frame of 100 models with two colour modifiers, lasting or changing ones; against a plain loop that gives 100 materials a new colour.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class ModelColors
{
    const int Count = 100;

    const string Plain = """
        @shader Bench/Models/Plain
        @property _Color color 1 1 1 1
        @pass
        @vertex
        void main() { gl_Position = vec4(0); }
        @fragment
        void main() { fragColor = _Color; }
        """;

    readonly Material[] _materials = new Material[Count];
    readonly BaseMaterialFSM[] _poisoned = new BaseMaterialFSM[Count], _flickering = new BaseMaterialFSM[Count];
    /// <summary>
    /// Looked up once, so that the loop does not pay for finding the property by its name.
    /// </summary>
    readonly int _color = Shader.PropertyToID("_Color");
    GameObject _root = null!;
    float _time;

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        MaterialsCache.InstallHook();
        _root = new GameObject("models");
        var shader = new Shader(ShaderParser.Parse(Plain, "plain.shader", static _ => null));
        for (int i = 0; i < Count; i++)
        {
            _materials[i] = new Material(shader);
            _poisoned[i] = MakeModel(shader, ColorFX.Poisoned);
            _flickering[i] = MakeModel(shader, ColorFX.Flickering);
        }
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_root);

    [Benchmark(Baseline = true, Description = "SetColor")]
    public void SetColor()
    {
        // The red part differs from call to call, so the same colour is not set twice in a row.
        _time += 0.001f;
        foreach (Material material in _materials) material.SetColor(_color, new Color(_time, 1, 1, 1));
    }

    [Benchmark(Description = "frozen and poisoned")]
    public void Last()
    {
        // One call is one frame of 0.001 seconds for each of the 100 models.
        foreach (BaseMaterialFSM model in _poisoned) model.Update(0.001f);
    }

    [Benchmark(Description = "frozen and flickering")]
    public void Flicker()
    {
        foreach (BaseMaterialFSM model in _flickering) model.Update(0.001f);
    }

    BaseMaterialFSM MakeModel(Shader shader, ColorFX second)
    {
        var model = new GameObject("model");
        // Under the common root, so CleanUp has one object to destroy.
        model.transform.SetParent(_root.transform);
        // A material for each model, as in the plain loop, where 100 separate materials are
        // coloured.
        model.AddComponent<MeshRenderer>().sharedMaterial = new Material(shader);
        model.AddComponent<MaterialsCache>();
        BaseMaterialFSM made = model.AddComponent<MaterialFSMProxy>().fsm;
        made.StartColorFX(ColorFX.Frozen);
        made.StartColorFX(second);
        return made;
    }
}
