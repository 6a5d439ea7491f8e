/*
 * Finds which model renderers cast a real shadow in this frame and draws them with a shadow
 * shader. Collect must run first: it lists the enabled renderers of active models and marks those
 * that pass the tests of layer, material tag, distance and the main camera's view. Fit then frames
 * the marked ones with the shadow camera, and Draw renders them while the others are moved to
 * another layer. Both rely on the list from the last Collect.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>The renderers of all models, gathered anew in each frame: those that cast, and the others, which must stay out of the picture.</summary>
sealed class ShadowCasters
{
    /// <summary>
    /// Squared, to be compared without a root: 6400 is a distance of 80.
    /// </summary>
    public const float Default_MaxShadowCasterDistanceSq = 6400;
    const string Shader_ReplacementTag = "CastShadow", Shader_ReplacementTag_Value = "Yes";
    const int HiddenLayer = 0;

    readonly List<Entry> _renderers = [];
    Vector3 _cameraPos;
    MathLib.GPlane[] _frustumPlanes = [];
    int _layerMask;
    /// <summary>Models of one kind share a material, and mostly follow each other.</summary>
    Material? _lastMaterial;
    bool _lastCasts;

    /// <summary>
    /// The bounds are filled in only for casters, and the layer is the one to which Draw returns
    /// the object.
    /// </summary>
    readonly record struct Entry(Renderer renderer, Bounds bounds, int layer, bool castShadows);

    internal float maxDistanceSq = Default_MaxShadowCasterDistanceSq;

    /// <summary>Those that cast.</summary>
    internal int count { get; private set; }

    internal void Collect(int layerMask)
    {
        _renderers.Clear();
        (count, _layerMask, _lastMaterial) = (0, layerMask, null);
        // The list is already empty here, so without models or a working camera the count stays 0.
        // The second test of the camera catches one that has been destroyed but is still
        // referenced.
        if (ModelInfoCache.activeCount == 0 || EngineUtils.mainCamera is not { } camera || camera == null || !camera.isActiveAndEnabled) return;
        _cameraPos = camera.transform.position;
        _frustumPlanes = MathLib.GetCameraFrustumPlanes(out _, camera);
        ModelInfoCache.ForEach(this, static (casters, model) => casters.Add(model));
    }

    void Add(ModelInfoCache model)
    {
        if (model.m_mainRenderers == null || !model.gameObject.activeInHierarchy) return;
        foreach (RendererInfo info in model.m_mainRenderers)
        {
            if (info?.renderer is not { } renderer || renderer == null || !renderer.enabled) continue;
            int layer = renderer.gameObject.layer;
            Bounds bounds = default;
            // The tests run from cheap to dear, and the bounds are read only for what passes the
            // first two.
            bool casts = model.m_castShadows && IsCaster(renderer, layer) && IsInView(bounds = renderer.bounds);
            _renderers.Add(new Entry(renderer, bounds, layer, casts));
            if (casts) count++;
        }
    }

    bool IsCaster(Renderer renderer, int layer) =>
        renderer.shadowCastingMode != ShadowCastingMode.Off && (_layerMask & 1 << layer) != 0 && renderer.sharedMaterial is { } material && Casts(material);

    /// <summary>The material's tag decides, which can be set anew while the game runs.</summary>
    bool Casts(Material material)
    {
        // The answer holds within one Collect, which forgets the material at its start; a tag set
        // anew thus counts from the next frame.
        if (ReferenceEquals(material, _lastMaterial)) return _lastCasts;
        _lastMaterial = material;
        return _lastCasts = MaterialInfoCache.sharedInstance?.GetTag(material, Shader_ReplacementTag) == Shader_ReplacementTag_Value;
    }

    bool IsInView(Bounds bounds)
    {
        Vector3 size = bounds.extents;
        // The box is tested as a ball with its longest half side as radius: extents of 1, 3 and 1
        // give 3.
        return (bounds.center - _cameraPos).sqrMagnitude <= maxDistanceSq
            && MathLib.TestSphereWithPlanes(_frustumPlanes, bounds.center, MathF.Max(size.x, MathF.Max(size.y, size.z)));
    }

    /// <summary>Moves the camera right behind the casters, as it looks at them, and makes its picture as large as they are.</summary>
    internal void Fit(Camera camera)
    {
        // Needs at least one caster, or min and max keep their start values. Both matrices are
        // read before the camera moves, as the boxes are measured in its old axes.
        const float Margin = 0.25f, Around = 1, Share = 0.8f;
        Matrix4x4 toCamera = camera.worldToCameraMatrix, toWorld = camera.cameraToWorldMatrix;
        Vector3 min = Vector3.one * float.MaxValue, max = Vector3.one * float.MinValue;
        // How far each half side of a box reaches along the camera's axes.
        Vector3 alongX = Size(toCamera.m00, toCamera.m10, toCamera.m20),
            alongY = Size(toCamera.m01, toCamera.m11, toCamera.m21),
            alongZ = Size(toCamera.m02, toCamera.m12, toCamera.m22);
        foreach (ref readonly Entry entry in CollectionsMarshal.AsSpan(_renderers))
        {
            if (!entry.castShadows) continue;
            Vector3 half = entry.bounds.extents, seen = toCamera.MultiplyPoint3x4(entry.bounds.center);
            // Each side grows by an eighth of the longest half side: 1, 2, 1 becomes 1.25, 2.25,
            // 1.25.
            half += Vector3.one * (Margin / 2 * MathF.Max(half.x, MathF.Max(half.y, half.z)));
            half = alongX * half.x + alongY * half.y + alongZ * half.z;
            (min, max) = (Vector3.Min(min, seen - half), Vector3.Max(max, seen + half));
        }
        Vector3 center = (min + max) / 2, size = max - min + Vector3.one * Around;
        // This is half the picture's height, in whole steps so that small movements do not change
        // it: a height of 4 gives 3 + 1 = 4, a picture 8 high. The width follows by the aspect.
        camera.orthographicSize = MathF.Floor(Share * size.y) + 1;
        camera.aspect = size.x / size.y;
        // The camera looks along its negative z axis, so max.z is the side of the casters nearest
        // to it. The position must be set before LookAt, which turns the camera from where it
        // stands.
        camera.transform.position = toWorld.MultiplyPoint3x4(new Vector3(center.x, center.y, max.z));
        camera.transform.LookAt(toWorld.MultiplyPoint3x4(center), toWorld.MultiplyVector(Vector3.up));
    }

    static Vector3 Size(float x, float y, float z) => new(MathF.Abs(x), MathF.Abs(y), MathF.Abs(z));

    /// <summary>The models that do not cast are on another layer meanwhile.</summary>
    internal void Draw(Camera camera, Shader shader)
    {
        // A model that may not cast can still have a material with the tag, and the shader would
        // draw it. The camera's mask must leave out HiddenLayer for this to work. The layers are
        // put back even if rendering throws.
        MoveOthers(isHidden: true);
        try
        {
            camera.RenderWithShader(shader, Shader_ReplacementTag);
        }
        finally
        {
            MoveOthers(isHidden: false);
        }
    }

    void MoveOthers(bool isHidden)
    {
        foreach (Entry entry in _renderers)
        {
            if (!entry.castShadows && entry.renderer != null) entry.renderer.gameObject.layer = isHidden ? HiddenLayer : entry.layer;
        }
    }
}
