/*
 * Times the search for shadow casters and the placing of the shadow camera against merging the
 * bounds of the same renderers. SetUp places 200 cubes under one root, gives each a ModelInfoCache
 * filled by hand, and runs Fit once to check that the casters are found. Both benchmarks then only
 * work on this fixed scene.
 */
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace Bench;

/// <summary>The shadow camera finds 200 models that cast, and moves behind them; against a plain loop that reads their bounds.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class ShadowFit
{
    const int Count = 200;

    /// <summary>
    /// The cubes are drawn with a shader that bears the CastShadow tag.
    /// </summary>
    const string Caster = """
        @shader Bench/Caster
        @tag CastShadow Yes
        @pass
        @vertex
        void main() { gl_Position = vec4(0); }
        @fragment
        void main() { fragColor = vec4(1); }
        """;

    readonly MeshRenderer[] _renderers = new MeshRenderer[Count];
    readonly ShadowCasters _casters = new();
    GameObject _root = null!;
    Camera _shadowCamera = null!;

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        _root = new GameObject("models");
        var eye = new GameObject("eye") { tag = "MainCamera" };
        eye.transform.SetParent(_root.transform);
        eye.AddComponent<Camera>();
        _shadowCamera = new GameObject("shadows").AddComponent<Camera>();
        _shadowCamera.transform.SetParent(_root.transform);
        var material = new Material(new Shader(ShaderParser.Parse(Caster, "caster.shader", static _ => null)));
        for (int i = 0; i < Count; i++)
        {
            GameObject model = GameObject.CreatePrimitive(PrimitiveType.Cube);
            model.transform.SetParent(_root.transform);
            // Rows of ten: model 37 stands at x = 7 - 5 = 2 and z = 20 + 3 = 23.
            model.transform.position = new Vector3(i % 10 - 5, 0, 20 + i / 10);
            (_renderers[i] = model.GetComponent<MeshRenderer>()!).sharedMaterial = material;
            var info = new RendererInfo();
            info.Init(_renderers[i]);
            ModelInfoCache cache = model.AddComponent<ModelInfoCache>();
            (cache.m_mainRenderers, cache.m_castShadows) = ([info], true);
        }
        Fit();
        // If models were missed, Fit would have less to do and its time would mean nothing, so the
        // setup stops.
        if (_casters.count != Count) throw new System.InvalidOperationException($"{_casters.count} models cast, not {Count}");
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_root);

    [Benchmark(Baseline = true, Description = "plain loop")]
    public Bounds PlainLoop()
    {
        // Starts from a real box, since a default one would pull the origin into the result.
        // Merging the first renderer again in the loop changes nothing.
        Bounds all = _renderers[0].bounds;
        foreach (MeshRenderer renderer in _renderers) all.Encapsulate(renderer.bounds);
        return all;
    }

    [Benchmark(Description = "shadow camera")]
    public void Fit()
    {
        // Collect comes first, because Fit is given only the camera and works on what _casters
        // holds.
        _casters.Collect(-1);
        _casters.Fit(_shadowCamera);
    }
}
