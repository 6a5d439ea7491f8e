/*
 * Collects the draw states of a prefab or of the active scene and renders each distinct one into a
 * tiny texture. WarmupPrefabPool and WarmupCurrentScene get the helper from FindFor, which also
 * records the path, fill a borrowed list of RendererInfo and pass it to Draw. Draw spreads the
 * list over the quads and has the camera render batch by batch. OnInitialize must have built
 * quads, camera and texture before that. The two destroy hooks at the end are separate: they share
 * only the window test and hand their state over through GraphicRegistry.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace Game;

/// <summary>
/// Draws materials once where nobody sees it, so that the first look at them does not stall: small quads far below the world take them, 64 at a time,
/// and a camera of their own looks at these. Main thread.
/// </summary>
public sealed class MaterialWarmupHelper : BehaviourSingleton<MaterialWarmupHelper>
{
    /// <summary>
    /// Both the number of quads that MakeQuads creates and the batch size by which Draw picks a
    /// slot, so the two must stay equal.
    /// </summary>
    public const int MaxWarmupNumInBatch = 64;

    const int TextureSize = 4, LongMilliseconds = 300;
    const float Depth = -1000, QuadSize = 0.25f;

    /// <summary>
    /// Put into the registry once a window is gone. It is shared, so it must stay empty.
    /// </summary>
    static readonly HashSet<Canvas> s_noCanvas = [];
    /// <summary>Whether another part of the game draws the templates of windows ahead, so that they are left out here.</summary>
    static bool s_uiPrefabABPreUnzipEnabled;

    /// <summary>Hashes of the paths that were drawn.</summary>
    readonly HashSet<int> _records = [];
    /// <summary>
    /// The position in the list is the slot in a batch. FindFor takes an empty list as a sign that
    /// the helper cannot draw yet.
    /// </summary>
    readonly List<MeshRenderer> _meshRenderers = [];
    Camera? _camera;
    ReflectionProbe? _reflectionProbe;
    Cubemap? _cubemap;
    TraceableRenderTexture _renderTexture;

    /// <summary>The materials of a template that has just got its pool. Each template is drawn once in a run.</summary>
    public static void WarmupPrefabPool(PrefabPool prefabPool)
    {
        // The type pattern already rules out a null reference; the == null test is there for an
        // object that the engine has destroyed.
        if (prefabPool.asset is not { } record || record.obj is not GameObject template || template == null) return;
        if (prefabPool.prefabName.Length == 0 || record.loadPath.Length == 0) return;
        if (s_uiPrefabABPreUnzipEnabled && IsOfWindows(prefabPool.spawnPool)) return;
        // Stands after the checks above because FindFor records the path: a template that they
        // turn away can still be drawn later.
        if (FindFor(record.loadPath) is not { } helper) return;
        long start = Utils.GetSystemTicksMS64();
        using var infos = GlobalBuffer<RendererInfo>.Get();
        using (var renderers = GlobalBuffer<Renderer>.Get())
        {
            // True takes in inactive children as well, since parts of a template may be switched
            // on only after it is spawned.
            template.GetComponentsInChildren(true, renderers);
            foreach (Renderer renderer in renderers)
            {
                // Its light map belongs to a scene.
                if (renderer.lightmapIndex < 0) CollectRendererInfo(renderer, infos);
            }
        }
        helper.Draw(infos);
        Report("Prefab warmup: '{0}', elapsed: {1}/ms", record.loadPath, start);
    }

    /// <summary>The materials of all that stands in the active scene.</summary>
    public static void WarmupCurrentScene()
    {
        Scene scene = SceneManager.GetActiveScene();
        // FindFor is asked last but one, so a scene that is not loaded or has no path leaves no
        // record.
        if (!scene.isLoaded || scene.path.Length == 0 || FindFor(scene.path) is not { } helper || FindRoot(scene) is not { } root) return;
        long start = Utils.GetSystemTicksMS64();
        using var infos = GlobalBuffer<RendererInfo>.Get();
        using (var renderers = GlobalBuffer<Renderer>.Get())
        {
            // Unlike for templates, inactive objects are left out here.
            root.GetComponentsInChildren(false, renderers);
            foreach (Renderer renderer in renderers)
            {
                // Light maps are not filtered out here: the scene that they belong to is the one
                // that is loaded.
                CollectRendererInfo(renderer, infos);
                // Without a cache there are no replacements to look up, and the renderer's own
                // materials are enough.
                if (SceneObjectCache.firstSharedInstance is not { } cache) continue;
                CollectReplacements(cache.variantMaterials, renderer, infos);
                CollectReplacements(cache.graphicOccluders, renderer, infos);
            }
        }
        helper.Draw(infos);
        Report("Scene warmup: '{0}', elapsed: {1}/ms", scene.path, start);
    }

    /// <summary>
    /// Prefers the object that carries the scene cache. Otherwise it takes the first root whose
    /// name contains "SceneRoot", or null, on which the caller gives up.
    /// </summary>
    static GameObject? FindRoot(Scene scene) =>
        SceneObjectCache.firstSharedInstance is { } cache
            ? cache.gameObject
            : System.Array.Find(scene.GetRootGameObjects(), static root => root.name.Contains("SceneRoot"));

    /// <summary>Draws one picture of the quads.</summary>
    public void Refresh()
    {
        // The camera is disabled, so it draws only when it is told to here.
        if (_camera != null) _camera.Render();
    }

    /// <summary>Null for a path that was drawn before.</summary>
    static MaterialWarmupHelper? FindFor(string path) =>
        sharedInstance is { isActiveAndEnabled: true, _meshRenderers.Count: > 0 } helper && helper._records.Add(path.GetHashCode()) ? helper : null;

    /// <summary>
    /// A missing pool counts as not being of windows.
    /// </summary>
    static bool IsOfWindows(SpawnPool? pool) => pool != null && pool.poolType == (int)PoolName.UI;

    static void Report(string format, string path, long start)
    {
        long elapsed = Utils.GetSystemTicksMS64() - start;
        // Stays silent up to and including 300 ms, and whenever debugging is off.
        if (UDebug.enabled && elapsed > LongMilliseconds) ULogFile.Shared.instance.Log(format, path, elapsed);
    }

    protected override void OnInitialize()
    {
        s_uiPrefabABPreUnzipEnabled = ApplicationStreamingAssetsLoader.Config.global.Get("enable_ui_prefab_warmup", false);
        int layer = LayerMask.NameToLayer("Unit");
        // NameToLayer gives -1 for an unknown name, which would be no valid shift for the culling
        // mask in MakeCamera.
        if (layer < 0) layer = LayerMask.NameToLayer("Default");
        gameObject.layer = layer;
        MakeQuads(layer);
        _camera = MakeCamera(layer);
        _cubemap = new Cubemap(TextureSize, TextureFormat.RGBA32, false) { name = "__WarmupRflxProbCubemap" };
        // The probe sits on the camera's object, so the camera has to be made first. It shows the
        // blank cubemap instead of capturing the world.
        _reflectionProbe = EngineUtils.RequireComponent<ReflectionProbe>(_camera.gameObject)!;
        (_reflectionProbe.cullingMask, _reflectionProbe.mode, _reflectionProbe.boxProjection, _reflectionProbe.customTexture) =
            (-1, ReflectionProbeMode.Custom, true, _cubemap);
        // A few pixels are enough, as the picture itself is not used. A depth buffer is added only
        // while debugging.
        _renderTexture = new TraceableRenderTexture(TextureSize, TextureSize, UDebug.enabled ? 16 : 0, RenderTextureFormat.ARGB32);
        _renderTexture.name = "__WarmupRT";
        _camera.targetTexture = _renderTexture;
    }

    protected override void OnUninitialize()
    {
        // Texture and cubemap were created by hand and must be released by hand; the quads and the
        // camera are children of this object and go with it.
        _renderTexture.Dispose();
        if (_cubemap != null) DestroyImmediate(_cubemap);
        _cubemap = null;
    }

    void MakeQuads(int layer)
    {
        GameObject quad = GameObject.CreatePrimitive(PrimitiveType.Quad);
        // The primitive comes with a collider, which would take part in physics. Removing it
        // before the loop keeps it out of the copies too.
        DestroyImmediate(quad.GetComponent<Collider>());
        quad.layer = layer;
        quad.transform.position = new Vector3(0, Depth, 0);
        quad.transform.localScale = Vector3.one * QuadSize;
        for (int i = 0; i < MaxWarmupNumInBatch; i++)
        {
            // The first quad is the one made above, so 63 copies are added to it.
            MeshRenderer renderer = (i == 0 ? quad : Instantiate(quad)).GetComponent<MeshRenderer>()!;
            // True keeps the world position, so the quads stay at Depth wherever this object
            // stands.
            renderer.transform.SetParent(transform, true);
            (renderer.enabled, renderer.sharedMaterial, renderer.motionVectors, renderer.dynamicOcclusion) =
                (false, null, MotionVectorGenerationMode.ForceNoMotion, false);
            _meshRenderers.Add(renderer);
        }
    }

    Camera MakeCamera(int layer)
    {
        Camera camera = new GameObject("[RenderCamera]").AddComponent<Camera>();
        camera.transform.SetParent(transform, false);
        // Set after the parent, and in world space: the camera ends up one unit in front of the
        // quads, which lie at z = 0.
        camera.transform.position = new Vector3(0, Depth, -1);
        (camera.enabled, camera.depth, camera.clearFlags, camera.backgroundColor) = (false, -100, CameraClearFlags.Nothing, Color.black);
        (camera.allowHDR, camera.allowMSAA, camera.useOcclusionCulling) = (false, false, false);
        // With the quads one unit away, a near plane anywhere from 0 to 1 keeps them in view: 0.3,
        // for instance, gives a range of 0.3 to 1.3.
        camera.farClipPlane = camera.nearClipPlane + 1;
        // The shifts bind tighter than the |: layer 8 together with Default at 0 gives 256 | 1 =
        // 257.
        camera.cullingMask = 1 << layer | 1 << LayerMask.NameToLayer("Default");
        return camera;
    }

    /// <summary>A material, and what else decides how the driver draws it.</summary>
    public readonly record struct RendererInfo(
        Material? material, bool receiveShadows, byte reflectionProbeUsage, byte shadowCastingMode, byte lightProbeUsage, sbyte lightmapIndex)
    {
        const int Factor = 52;

        public override int GetHashCode()
        {
            unchecked
            {
                // The factor is even, so the lowest bit is free for the shadow flag, even after an
                // overflow. A missing material starts from 0.
                int hash = material != null ? material.instanceId * Factor : 0;
                hash |= receiveShadows ? 1 : 0;
                hash = hash * Factor + reflectionProbeUsage;
                hash = hash * Factor + shadowCastingMode;
                hash = hash * Factor + lightProbeUsage;
                // Through byte, an index of -1 adds 255 and stays apart from index 0.
                return hash * Factor + (byte)lightmapIndex;
            }
        }
    }

    static void CollectRendererInfo(Renderer renderer, List<RendererInfo> output)
    {
        // A renderer with three materials yields three entries with the same settings; empty slots
        // are passed on as null.
        foreach (Material? material in renderer.sharedMaterials) output.Add(Describe(material, renderer));
    }

    /// <summary>Collects the materials with which the scene may replace a material, or which it has replaced.</summary>
    static void CollectReplacements(TArrayView<SceneObjectCache.MaterialDynamicBinding> bindings, Renderer renderer, List<RendererInfo> output)
    {
        // The backing array may be longer than the list, so only the first Length entries are
        // read, and none if Length is negative.
        var all = new ReadOnlySpan<SceneObjectCache.MaterialDynamicBinding>(bindings.InternalData, 0, Math.Max(0, bindings.Length));
        foreach (SceneObjectCache.MaterialDynamicBinding binding in all)
        {
            // The cast to uint turns a negative index into a huge one, so one comparison covers
            // both ends of the range.
            if (binding.renderer != renderer || (uint)binding.matIndex >= (uint)renderer.sharedMaterials.Length) continue;
            Material? now = renderer.sharedMaterials[binding.matIndex];
            // The material that is on the renderer now has been collected already; this adds its
            // counterpart, whichever way round the binding stands.
            if (now == binding.srcMaterial) output.Add(Describe(binding.dstMaterial, renderer));
            else if (now == binding.dstMaterial) output.Add(Describe(binding.srcMaterial, renderer));
        }
    }

    static RendererInfo Describe(Material? material, Renderer renderer) => new(
        material, renderer.receiveShadows, (byte)renderer.reflectionProbeUsage,
        (byte)renderer.shadowCastingMode, (byte)renderer.lightProbeUsage, (sbyte)renderer.lightmapIndex);

    /// <summary>Materials with the same settings are drawn once.</summary>
    internal int Draw(List<RendererInfo> infos)
    {
        int placed = 0;
        using (var known = GlobalHashSet<int>.Get())
        {
            foreach (RendererInfo info in infos)
            {
                // Entries are told apart by hash alone, so every setting that should lead to a
                // draw of its own has to be part of GetHashCode.
                if (!known.Add(info.GetHashCode())) continue;
                // The old value of placed picks the quad, and the new one decides on the draw:
                // entry 64 lands on quad 63 and completes the batch.
                Place(info, _meshRenderers[placed++ % MaxWarmupNumInBatch]);
                if (placed % MaxWarmupNumInBatch == 0) Refresh();
            }
        }
        if (placed % MaxWarmupNumInBatch is > 0 and int rest)
        {
            // With 130 distinct entries, batches are drawn at 64 and 128, and 2 are left. Quads 2
            // to 63 still hold the second batch and are hidden before the third draw. With exactly
            // 128 this block is skipped.
            for (int i = rest; i < MaxWarmupNumInBatch; i++) _meshRenderers[i].enabled = false;
            Refresh();
        }
        // Drops the references, so that the quads do not hold on to materials after the warmup.
        foreach (MeshRenderer quad in _meshRenderers) (quad.enabled, quad.sharedMaterial) = (false, null);
        return placed;
    }

    static void Place(RendererInfo info, MeshRenderer quad)
    {
        (quad.enabled, quad.sharedMaterial, quad.lightmapIndex) = (true, info.material, info.lightmapIndex);
        (quad.lightProbeUsage, quad.reflectionProbeUsage, quad.shadowCastingMode) =
            ((LightProbeUsage)info.lightProbeUsage, (ReflectionProbeUsage)info.reflectionProbeUsage, (ShadowCastingMode)info.shadowCastingMode);
    }

    // A window that is destroyed takes all its graphics out of the registry at once, not one after the other.

    public static SValue OnSpawnPoolInstanceDestroy(SpawnPool? spawnPool, PrefabPool prefabPool, GameObject instance)
    {
        if (!IsOfWindows(spawnPool)) return SValue.nil;
        using var canvases = GlobalBuffer<Canvas>.Get();
        instance.GetComponentsInChildren(false, canvases);
        // Published before the loop, and each canvas is added before it is unregistered, so the
        // registry can already see it as doomed during that call.
        GraphicRegistry.canvasWillBeDestroyList = GlobalHashSet<Canvas>.Get();
        foreach (Canvas canvas in canvases)
        {
            GraphicRegistry.canvasWillBeDestroyList.Add(canvas);
            GraphicRegistry.UnregisterAll(canvas);
        }
        // The context stays empty, because the finishing hook finds its set in the registry.
        return SValue.nil;
    }

    public static void OnSpawnPoolInstanceDestroyFinished(SpawnPool? spawnPool, PrefabPool prefabPool, SValue context)
    {
        if (!IsOfWindows(spawnPool) || GraphicRegistry.canvasWillBeDestroyList is not GlobalHashSet<Canvas> ended) return;
        // The registry is pointed elsewhere before the set is disposed of, so it does not keep a
        // set that has been given back.
        GraphicRegistry.canvasWillBeDestroyList = s_noCanvas;
        ended.Dispose();
    }
}
