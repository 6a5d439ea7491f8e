/*
 * Sets up a camera with a blue background and a 64 x 64 target, for tests that put in meshes and
 * look at single pixels. Add keeps each object in a list, also those of AddMesh, and Dispose
 * destroys them before it releases the target. Draw renders once and reads the picture back
 * through Read.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests;

/// <summary>A camera at the origin that looks along +z into a small texture, on real OpenGL.</summary>
sealed class PixelScene : IDisposable
{
    internal const int Size = 64;

    readonly List<GameObject> _objects = [];

    internal PixelScene()
    {
        GraphicsContext.Get();
        Target = new RenderTexture(Size, Size, 24);
        Camera = Add("camera").AddComponent<Camera>();
        (Camera.targetTexture, Camera.clearFlags, Camera.backgroundColor) = (Target, CameraClearFlags.SolidColor, Color.blue);
    }

    internal Camera Camera { get; }
    internal RenderTexture Target { get; }

    internal static Material Unlit(Color color, int queue = -1)
    {
        var material = new Material(Shader.Find("Fernhollow/Unlit")) { color = color, renderQueue = queue };
        // Only a colour with an alpha other than 1 goes on to blending and to writing no depth.
        if (color.a == 1) return material;
        material.SetInt("_SrcBlend", 5);
        material.SetInt("_DstBlend", 10);
        material.SetInt("_ZWrite", 0);
        return material;
    }

    internal GameObject Add(string name)
    {
        var added = new GameObject(name);
        _objects.Add(added);
        return added;
    }

    internal MeshRenderer AddMesh(Mesh mesh, Vector3 position, Material material)
    {
        var added = Add(mesh.name);
        added.transform.position = position;
        added.AddComponent<MeshFilter>().sharedMesh = mesh;
        var renderer = added.AddComponent<MeshRenderer>();
        renderer.sharedMaterial = material;
        return renderer;
    }

    /// <summary>
    /// Renders anew on each call. Rows count from the bottom: the default, 32 and 32, is index 32 *
    /// 64 + 32 = 2080, just above and to the right of the exact middle.
    /// </summary>
    internal Color32 Draw(int x = Size / 2, int y = Size / 2)
    {
        Camera.Render();
        return Read(Target)[y * Size + x];
    }

    internal static Color32[] Read(RenderTexture texture)
    {
        var pixels = new Color32[texture.width * texture.height];
        Graphics.Device.ReadPixels(texture.RequireTarget(), new RectInt(0, 0, texture.width, texture.height), pixels);
        return pixels;
    }

    public void Dispose()
    {
        foreach (var one in _objects) EngineObject.DestroyImmediate(one);
        Target.Release();
    }
}
