using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// One picture in the making: what is in view, its draws in order, and the data they need on the device. The objects are
/// reused, one for each picture that is made inside another.
/// </summary>
sealed partial class Picture
{
    static readonly Stack<Picture> s_free = new();

    readonly List<VisibleRenderer> _visible = [];
    readonly LightSelector _lights = new();
    Frustum _frustum;
    Matrix4x4 _view, _projection;
    Vector3 _eye;
    Vector2Int _size;
    Shader? _replacement;
    string _replacementTag = "", _replacementValue = "";
    RenderTexture? _target;
    /// <summary>The sky hides what was in the target before, which need not be cleared then: that takes as long as drawing some of the scene.</summary>
    bool _isCovered;

    internal GeometryWriter Writer { get; }
    internal Camera? Camera { get; private set; }

    Picture() => Writer = new GeometryWriter(this);

    internal static Picture Take() => s_free.TryPop(out var picture) ? picture : new Picture();

    internal void Return()
    {
        Clear();
        s_free.Push(this);
    }

    /// <summary>Everything in view is drawn with this shader when its value of the tag is the shader's own, else not at all.</summary>
    internal void Replace(Shader shader, string tag) => (_replacement, _replacementTag, _replacementValue) = (shader, tag, shader.GetTag(tag));

    internal void SetView(in Matrix4x4 view, in Matrix4x4 projection, Vector3 eye, RenderTexture? target)
    {
        (_view, _projection, _eye, _target) = (view, projection, eye, target);
        _size = target != null ? new Vector2Int(target.width, target.height) : Graphics.Device.WindowSize;
        _frustum = Frustum.Of(projection * view);
        // What the card does not cut off at the near plane is in view from the eye on.
        if (_replacement is { ClampsDepth: true }) _frustum.Near = view.GetRow(2) * -1;
        _lights.Begin();
    }

    /// <summary>Finds the renderers that the camera has in view.</summary>
    internal void Cull(Camera camera)
    {
        Camera = camera;
        int mask = camera.cullingMask;
        _visible.Clear();
        VisibleRenderer found = default;
        foreach (var renderer in Renderer.Active)
        {
            if ((mask >> (found.Layer = renderer.gameObject.layer) & 1) == 0) continue;
            if (renderer.shadowCastingMode == ShadowCastingMode.ShadowsOnly && _replacement is null) continue;
            if (!IsInView(renderer, camera, ref found)) continue;
            found.Renderer = renderer;
            renderer.MarkSeen();
            _visible.Add(found);
        }
    }

    /// <summary>What fails to say where it is stays out of the picture, alone.</summary>
    bool IsInView(Renderer renderer, Camera camera, ref VisibleRenderer found)
    {
        try
        {
            renderer.GetPlace(out found.Matrix, out found.Bounds);
            return _frustum.Touches(found.Bounds) && renderer.IsSeenBy(camera);
        }
        catch (Exception failure)
        {
            Failures.ReportOnce(failure, renderer, nameof(Renderer.bounds));
            return false;
        }
    }

    void Clear()
    {
        _visible.Clear();
        _keys.Clear();
        Array.Clear(_items, 0, _itemCount);
        _itemCount = 0;
        _batches.Clear();
        Writer.Clear();
        _uniforms.Clear();
        (Camera, _replacement, _target, _isCovered) = (null, null, null, false);
    }
}
