using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Objects of one test in front of a headless device; all of them go at the end.</summary>
sealed class Stage : IDisposable
{
    readonly List<EngineObject> _objects = [];

    internal Stage()
    {
        TestHost.Get();
        Device.ForgetDraws();
    }

    internal static HeadlessGraphicsDevice Device => (HeadlessGraphicsDevice)Graphics.Device;

    /// <summary>Renderers in the order in which they were drawn.</summary>
    internal static IEnumerable<string> Drawn => Device.Draws.Where(draw => draw.Renderer is not null).Select(draw => draw.Renderer!.name);

    internal T Add<T>(string name = "object") where T : Component
    {
        var added = new GameObject(name);
        _objects.Add(added);
        return added.AddComponent<T>();
    }

    /// <summary>A camera at the origin that looks along +z at everything.</summary>
    internal Camera AddCamera(float depth = 0)
    {
        var camera = Add<Camera>($"camera {depth}");
        (camera.depth, camera.clearFlags) = (depth, CameraClearFlags.SolidColor);
        return camera;
    }

    internal MeshRenderer AddCube(string name, Vector3 position, params Material?[] materials)
    {
        var cube = GameObject.CreatePrimitive(PrimitiveType.Cube);
        _objects.Add(cube);
        (cube.name, cube.transform.position) = (name, position);
        var renderer = cube.GetComponent<MeshRenderer>()!;
        if (materials.Length > 0) renderer.sharedMaterials = materials;
        return renderer;
    }

    /// <summary>A shader that does nothing but have the given lines at its head and in its pass.</summary>
    internal static Shader MakeShader(string head = "", string pass = "") =>
        new(ShaderParser.Parse($$"""
            @shader Test/{{Guid.NewGuid():N}}
            {{head}}
            @pass
            {{pass}}
            @vertex
            void main() { gl_Position = vec4(0); }
            @fragment
            void main() { fragColor = vec4(1); }
            """, "test.shader", _ => null));

    public void Dispose()
    {
        foreach (var one in _objects) EngineObject.DestroyImmediate(one);
    }
}
