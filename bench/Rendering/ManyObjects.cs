/*
 * Draws the same moving grid of cubes in two ways and times each. Both setups go through
 * SetUpCamera, which fills the places and colours and makes the camera; one then builds RawCubes,
 * the other a GameObject for each cube. The raw way takes only the matrices from the camera and
 * draws into a target of its own.
 */
using System;
using BenchmarkDotNet.Attributes;
using Engine;
using GL = Silk.NET.OpenGL.GL;

namespace Bench;

/// <summary>
/// 5,000 moving cubes with 20 materials: the same picture by hand in raw OpenGL, with a matrix and a draw call for each,
/// and through the engine. The picture is small, so that the time is that of the program and not of the drawing itself.
/// </summary>
public class ManyObjects
{
    const int Objects = 5000, Size = 64;

    const string PlainColor = """
        @shader Bench/PlainColor
        @property _Color color
        @pass
        @vertex
        void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(inPosition, 1); }
        @fragment
        void main() { fragColor = _Color; }
        """;

    readonly Vector3[] _places = new Vector3[Objects];
    readonly Transform[] _cubes = new Transform[Objects];
    readonly Color[] _colors = new Color[20];
    Camera _camera = null!;
    RawCubes _raw = null!;
    GL _gl = null!;
    /// <summary>
    /// Grows by 0.01 a call and goes through a sine, so the cubes move between -1 and 1 around
    /// their places.
    /// </summary>
    float _time;

    /// <summary>
    /// Bound to one benchmark by name, so that the objects of the other way are not built for it.
    /// </summary>
    [GlobalSetup(Target = nameof(RawOpenGL))]
    public void SetUpRaw()
    {
        _gl = OffscreenHost.EnterFresh();
        // Must come before RawCubes is made, which is given the colours filled here.
        SetUpCamera();
        _raw = new RawCubes(_gl, Size, BuiltinMeshes.Cube, _colors);
    }

    [GlobalSetup(Target = nameof(Engine))]
    public void SetUpEngine()
    {
        _gl = OffscreenHost.Enter();
        SetUpCamera();
        var shader = new Shader(ShaderParser.Parse(PlainColor, "plain.shader", _ => null));
        var materials = Array.ConvertAll(_colors, color => new Material(shader) { color = color });
        for (int i = 0; i < Objects; i++)
        {
            var cube = GameObject.CreatePrimitive(PrimitiveType.Cube);
            // Cubes 0, 20, 40 and so on share a material, the same split that RawCubes.Draw makes
            // with its stride.
            cube.GetComponent<MeshRenderer>()!.sharedMaterial = materials[i % materials.Length];
            _cubes[i] = cube.transform;
        }
    }

    [Benchmark(Baseline = true)]
    public void RawOpenGL()
    {
        _raw.Draw(_camera.projectionMatrix * _camera.worldToCameraMatrix, _places, MathF.Sin(_time += 0.01f));
        // Waits until OpenGL has carried out the commands; without it only their submission would
        // be timed.
        _gl.Finish();
    }

    [Benchmark]
    public void Engine()
    {
        var rise = new Vector3(0, MathF.Sin(_time += 0.01f), 0);
        for (int i = 0; i < Objects; i++) _cubes[i].localPosition = _places[i] + rise;
        _camera.Render();
        _gl.Finish();
    }

    [GlobalCleanup]
    public void CleanUp() => OffscreenHost.Leave();

    void SetUpCamera()
    {
        // A grid of 100 by 50 at depth 60: cube 1234 stands at x = 34 - 50 = -16 and y = 12 - 25 =
        // -13.
        for (int i = 0; i < Objects; i++) _places[i] = new Vector3(i % 100 - 50, i / 100 - 25, 60);
        for (int i = 0; i < _colors.Length; i++) _colors[i] = new Color(i / 20f, 1 - i / 20f, 0.5f, 1);
        _camera = new GameObject("camera").AddComponent<Camera>();
        (_camera.targetTexture, _camera.clearFlags) = (new RenderTexture(Size, Size, 24), CameraClearFlags.SolidColor);
    }
}
