/*
 * Draws the models that cast shadows into one square texture and hands it to the shaders as
 * globals, together with the matrix and numbers needed to read it. OnEnable and the setters of
 * size and mode go through DoReset, which drops the old picture, lets SetUp choose shader and
 * format and configure the camera, and then brings keywords and receiver materials in line.
 * LateUpdate does the work of a frame: collect casters, fit the camera, publish, draw, blur. The
 * camera sits on this object, so the rotation set by UpdateProjectDirection or
 * ResetProjectDirection is the direction in which shadows fall.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// Real shadows of models: one small camera looks along the light at all that cast, and what receives shadows finds its picture in a global texture.
/// Either the picture is black where a model stands (projector mode), or it holds distances.
/// </summary>
[ExecutionOrder(400)]
public sealed class ShadowRenderer : BehaviourSingleton<ShadowRenderer>
{
    /// <summary>Values of a material's "_ShadowType".</summary>
    public const int ShadowType_Off = 0, ShadowType_Builtin = 1, ShadowType_Projector = 2;

    public const string Shader_WriteDepth = "Fernhollow/Postprocess/WriteDepth", Shader_Projector = "Fernhollow/Plume/Internal-ShadowCaster-Projector";
    public const string Shader_Blur = "Fernhollow/Postprocess/GaussianBlur";
    /// <summary>
    /// Degrees away from straight down. The first limits a direction taken by
    /// UpdateProjectDirection; the second is applied as it is by ResetProjectDirection, so it may
    /// exceed the first.
    /// </summary>
    public const float MaxProjAngleDeg = 30, DefaultProjAngleDeg = 45;
    const int SmallestPicture = 64;
    const string ProjectorKeyword = "USE_PROJECTOR_SHADOW", SimpleKeyword = "USE_SIMPLE_SHADOW", ReceiverTag = "ShadowReceiver";

    static readonly int s_world2Shadow = Shader.PropertyToID("_MyWorld2ShadowProj"), s_shadowMap = Shader.PropertyToID("_MyShadowMap");
    static readonly int s_intensity = Shader.PropertyToID("_ShadowIntensity"), s_depthParams = Shader.PropertyToID("_ShadowDepthBufferParams");
    static readonly int s_shadowType = Shader.PropertyToID("_ShadowType");
    /// <summary>Shaders of the ground have one of these in their names.</summary>
    static readonly string[] s_groundShaders = ["Master", "T4M", "litmap", "t4m"];
    /// <summary>
    /// In order of preference: SetUp takes the first that the device supports, so RHalf is used
    /// only where R8 is missing.
    /// </summary>
    static readonly RenderTextureFormat[] s_formats =
        [RenderTextureFormat.R8, RenderTextureFormat.RHalf, RenderTextureFormat.RGB565, RenderTextureFormat.ARGB4444];

    /// <summary>Told when shadows begin and end.</summary>
    public static BetterEvent<bool> onEnabledCallback;

    /// <summary>Layers whose models cast.</summary>
    public LayerMask m_layerMask;
    public float m_intensity = 0.4f;
    /// <summary>
    /// Change it through SetMode while shadows are on: the caster shader is chosen in SetUp, and
    /// the field alone would leave the old one in use.
    /// </summary>
    public bool m_projectorMode = true;
    /// <summary>In projector mode only.</summary>
    public bool m_blur = true;
    /// <summary>In texels.</summary>
    public float m_blurSize = 0.5f;
    public int m_blurRepeat = 1;
    public bool m_debug;

    readonly ShadowCasters _casters = new();
    Camera? _shadowCamera;
    Shader? _renderDepthShader;
    Material? _blurMat;
    RenderTexture? _depthMap;
    int _resolution = 256;
    /// <summary>The picture shows casters that may have gone.</summary>
    bool _isDrawn;
    bool _hasQuit;
    bool _globalReceiverEnabled;
    /// <summary>Marked objects get materials of their own.</summary>
    [Stored] bool m_enableMaterialInstancing;

    /// <summary>The device can draw the casters.</summary>
    public bool isSupported { get; private set; }

    /// <summary>Squared distance from the camera up to which models cast; 0 stands for the usual one.</summary>
    public float maxShadowCasterDistanceSq
    {
        get => _casters.maxDistanceSq;
        set => _casters.maxDistanceSq = value == 0 ? ShadowCasters.Default_MaxShadowCasterDistanceSq : value;
    }

    /// <summary>All shaders that can show shadows do.</summary>
    public bool globalReceiverEnabled
    {
        get => _globalReceiverEnabled;
        set
        {
            _globalReceiverEnabled = value || !Application.isPlaying;
            RefreshInstancedShadowReceivers(enabled);
        }
    }

    public void ResetCullingDistance() => maxShadowCasterDistanceSq = 0;
    public int GetShadowResolution() => _resolution;
    public void SetDebugMode(bool on) => m_debug = on;

    public static int GetPlayModeLayerMask() => LayerUtils.LayerToMask(LayerUtils.IgnoreRaycast) | LayerUtils.UnitMask;
    public static int GetCutsceneModeLayerMask() => 0;

    /// <summary>The side of the picture: the next power of two, from 64 up to what the device can.</summary>
    public void SetShadowResolution(int size)
    {
        // The lower bound comes first, so zero and negative sizes become 64 before the cast to
        // uint. 300 becomes 512, 256 stays 256.
        int wanted = (int)System.Numerics.BitOperations.RoundUpToPowerOf2((uint)Math.Max(size, SmallestPicture));
        _resolution = Math.Min(wanted, SystemInfo.maxTextureSize);
        DoReset(enabled);
    }

    public void SetMode(bool projectMode)
    {
        if (projectMode == m_projectorMode) return;
        m_projectorMode = projectMode;
        DoReset(enabled);
    }

    public void SetLayerMask(LayerMask mask)
    {
        m_layerMask = mask;
        if (_shadowCamera != null) _shadowCamera.cullingMask = mask.value;
    }

    /// <summary>Makes everything anew for the present settings.</summary>
    /// <param name="active">Not asked: the component's own switch counts.</param>
    public void DoReset(bool active)
    {
        DestroyPictures();
        // SetUp can switch the component off when a shader or format is missing, so the lines
        // below read enabled again instead of keeping its earlier value.
        if (!_hasQuit && enabled) SetUp();
        RefreshInstancedShadowReceivers(enabled && !_hasQuit);
        RefreshShaderKeywords();
    }

    protected override void OnInitialize()
    {
        ULogFile.Shared.instance.Log("ShadowRenderer.OnInitialize()");
        ReportFormats();
        Shader.SetGlobalTexture(s_shadowMap, Texture2D.white);
        if (m_layerMask.value == 0) m_layerMask = LayerUtils.UnitMask;
    }

    protected override void OnResetSingletonProperties()
    {
        base.OnResetSingletonProperties();
        // Without any light the call has still turned the transform, to its fallback direction;
        // ResetProjectDirection then replaces that.
        if (!UpdateProjectDirection(null, null)) ResetProjectDirection();
        RefreshShaderKeywords();
    }

    protected override void OnUninitialize()
    {
        DestroyPictures();
        ULogFile.Shared.instance.Log("ShadowRenderer.OnUninitialize");
    }

    protected override void OnAppQuit()
    {
        _hasQuit = true;
        onEnabledCallback.Reset();
    }

    void OnEnable()
    {
        DoReset(true);
        // A device that cannot draw the casters has switched it off again.
        Tell(isActiveAndEnabled);
    }

    void OnDisable()
    {
        // This comes before the check for quitting and before DoReset destroys the texture: the
        // global must not keep pointing to a destroyed picture.
        Shader.SetGlobalTexture(s_shadowMap, Texture2D.white);
        if (GlobalStatus.appQuited) return;
        Tell(false);
        DoReset(false);
    }

    static void Tell(bool isOn)
    {
        if (onEnabledCallback) Utils.PCall(static isOn => onEnabledCallback.Invoke(isOn), isOn);
    }

    void LateUpdate()
    {
        // DestroyPictures leaves the camera in place, so the texture is the test that tells
        // whether a SetUp has succeeded since.
        if (_shadowCamera == null || _depthMap == null || _renderDepthShader == null) return;
        // Nobody sees the picture of a hidden game.
        if (EngineHost.Current is { IsPaused: true }) return;
        // Copied each frame, so a value written straight into the public field counts as well as
        // one from SetLayerMask.
        _shadowCamera.cullingMask = m_layerMask.value;
        _casters.Collect(m_layerMask.value);
        if (_casters.count > 0)
        {
            // The order matters: Publish reads the camera's matrices and planes, so Fit must have
            // placed it, and the receivers must get the same matrix with which Draw makes the
            // picture.
            _casters.Fit(_shadowCamera);
            Publish();
            _casters.Draw(_shadowCamera, _renderDepthShader);
            // Only the black and white picture is blurred; averaged distances at an edge would
            // belong to neither surface.
            if (m_projectorMode && m_blur) Blur(_depthMap);
            // Lets the first frame without casters clear the picture once; ClearPicture resets the
            // flag, so later empty frames do nothing.
            _isDrawn = true;
        }
        else if (_isDrawn) ClearPicture();
    }

    void SetUp()
    {
        _renderDepthShader = FindShader(m_projectorMode ? Shader_Projector : Shader_WriteDepth);
        int format = Array.FindIndex(s_formats, SystemInfo.SupportsRenderTextureFormat);
        if (_renderDepthShader == null || format < 0)
        {
            enabled = false;
            return;
        }
        isSupported = true;
        _depthMap = new RenderTexture(_resolution, _resolution, 0, s_formats[format]) { wrapMode = TextureWrapMode.Clamp, filterMode = FilterMode.Bilinear };
        _shadowCamera = EngineUtils.RequireComponent<Camera>(gameObject)!;
        // It draws when it is told to.
        _shadowCamera.enabled = false;
        _shadowCamera.cullingMask = m_layerMask.value;
        _shadowCamera.backgroundColor = Color.white;
        _shadowCamera.clearFlags = CameraClearFlags.SolidColor;
        (_shadowCamera.depth, _shadowCamera.orthographic, _shadowCamera.depthTextureMode) = (-1, true, DepthTextureMode.None);
        (_shadowCamera.allowMSAA, _shadowCamera.allowHDR, _shadowCamera.targetTexture) = (false, false, _depthMap);
        // Receivers get the new texture at once, before the first LateUpdate. It is then cleared,
        // because a new render texture has no defined content.
        Publish();
        ClearPicture();
    }

    void DestroyPictures()
    {
        if (_shadowCamera != null) _shadowCamera.targetTexture = null;
        if (_depthMap != null) DestroyImmediate(_depthMap);
        if (_blurMat != null) DestroyImmediate(_blurMat);
        (_depthMap, _blurMat, _isDrawn) = (null, null, false);
    }

    void Publish()
    {
        Camera camera = _shadowCamera!;
        float near = camera.nearClipPlane, ratio = camera.farClipPlane / near;
        Shader.SetGlobalMatrix(s_world2Shadow, camera.projectionMatrix * camera.worldToCameraMatrix);
        Shader.SetGlobalTexture(s_shadowMap, _depthMap);
        // Turned round and kept between 0 and 1: an m_intensity of 0.4 is published as 0.6,
        // anything above 1 as 0.
        Shader.SetGlobalFloat(s_intensity, Math.Clamp(1 - m_intensity, 0, 1));
        // With planes at 1 and 100 the ratio is 100 and the vector (-99, 100, -0.99, 1). The last
        // two are the first two divided by the far distance.
        Shader.SetGlobalVector(s_depthParams, new Vector4(1 - ratio, ratio, (1 - ratio) / camera.farClipPlane, ratio / camera.farClipPlane));
    }

    void ClearPicture()
    {
        _isDrawn = false;
        RenderTexture? before = RenderTexture.active;
        // Clear works on the active target, so the picture is made active for a moment. The former
        // one comes back even if clearing throws, or later drawing would land in the shadow
        // picture.
        RenderTexture.active = _depthMap;
        try
        {
            Graphics.Clear(true, true, Color.white);
        }
        finally
        {
            RenderTexture.active = before;
        }
    }

    void Blur(RenderTexture picture)
    {
        if (_blurMat == null)
        {
            Shader? shader = FindShader(Shader_Blur);
            // Without a usable shader the blur turns itself off, so LateUpdate doesn't search and
            // log again each frame.
            m_blur = shader != null;
            if (shader == null) return;
            _blurMat = new Material(shader);
        }
        // Texels become a share of the picture's side: 0.5 at 256 is about 0.002.
        _blurMat.SetFloat(ShaderCache.PropId_TexelSize, m_blurSize / _resolution);
        RenderTexture other = RenderTexture.GetTemporary(picture.width, picture.height, 0, picture.format);
        try
        {
            // Each round goes to the temporary texture and back, so the result ends in the picture
            // whatever the count; with 0 it stays as drawn.
            for (int i = 0; i < m_blurRepeat; i++)
            {
                _blurMat.DisableKeyword("USE_VBLUR");
                Graphics.Blit(picture, other, _blurMat);
                _blurMat.EnableKeyword("USE_VBLUR");
                Graphics.Blit(other, picture, _blurMat);
            }
        }
        finally
        {
            RenderTexture.ReleaseTemporary(other);
        }
    }

    /// <summary>For those who wonder why a device shows no shadows.</summary>
    static void ReportFormats()
    {
        string[] formats = Array.ConvertAll(
            Enum.GetValues<RenderTextureFormat>(), static format => $"{format} = {SystemInfo.SupportsRenderTextureFormat(format)}");
        ULogFile.Shared.instance.Log("Check supported render texture format on {0}\r\n{1}", Application.platform, string.Join("\r\n", formats));
    }

    static Shader? FindShader(string name)
    {
        if (ShaderCache.Find(name) is { isSupported: true } shader) return shader;
        ULogFile.Shared.instance.Log("Shader: {0} not found or not support", name);
        return null;
    }

    // Direction: shadows lean towards the light, but never far. A low sun would throw them out of the picture.

    public void ResetProjectDirection() => transform.rotation = Quaternion.AngleAxis(DefaultProjAngleDeg, Vector3.right);

    /// <summary>Takes the direction of the light, else that of the scene's sun, else the given one. False without any light.</summary>
    public bool UpdateProjectDirection(Vector3? direction, Transform? light)
    {
        bool isGiven = light != null;
        if (!isGiven) light = FindSun();
        Vector3 wanted = light != null ? light.forward : (direction ?? new Vector3(1, -1, 0)).normalized;
        if (!isGiven && light != null) ULogFile.Shared.instance.Log("Light for ShadowRenderer: direction = {0}", wanted);
        // The tilt from straight down is cut, while the side to which it leans is kept. A light
        // along (1, -1, 0) is 45 degrees off, so the angle becomes 30 and the result about (0.5,
        // -0.87, 0). Light straight down has angle 0, and the zero axis then has no effect.
        float angle = Math.Clamp(Vector3.Angle(wanted, Vector3.down), 0, MaxProjAngleDeg);
        Vector3 axis = Vector3.Cross(Vector3.down, wanted).normalized;
        transform.forward = Quaternion.AngleAxis(angle, axis) * Vector3.down;
        ULogFile.Shared.instance.Log("ShadowRenderer: direction = {0}", transform.forward);
        return light != null;
    }

    static Transform? FindSun()
    {
        Light? sun = Array.Find(FindObjectsOfType<Light>(), static light => light.type == LightType.Directional);
        return sun != null ? sun.transform : null;
    }

    // Receivers: what shows the shadows is all that asks for them, or only objects that are marked.

    public static bool DoesSupportsProjectorShadow(Material? material) =>
        material != null && material.HasProperty(s_shadowType) && material.GetFloat(s_shadowType) == ShadowType_Projector;

    public static void DisableGlobalShaders()
    {
        Shader.DisableKeyword(ProjectorKeyword);
        Shader.DisableKeyword(SimpleKeyword);
    }

    public void RefreshShaderKeywords()
    {
        // Both go off first, so that after a change of mode at most one of the two is on.
        DisableGlobalShaders();
        if (enabled && _globalReceiverEnabled) Shader.EnableKeyword(m_projectorMode ? ProjectorKeyword : SimpleKeyword);
    }

    /// <summary>Of one material; those that want no shadow of this kind stay as they are.</summary>
    public void RefreshShaderKeywords(Material? material)
    {
        // While shadows are on, only materials of the projector type are touched. When they are
        // off, any material passes, so that both keywords can be removed from it.
        if (material == null || enabled && !DoesSupportsProjectorShadow(material)) return;
        Set(material, ProjectorKeyword, enabled && m_projectorMode);
        Set(material, SimpleKeyword, enabled && !m_projectorMode);
    }

    /// <summary>For a new place, whose marked objects show no shadows yet.</summary>
    public void RefreshInstancedShadowReceivers(bool on)
    {
        if (UDebug.enabled)
        {
            ULogFile.Shared.instance.Log(
                "RefreshInstancedShadowReceivers( {0} ), globalReceiverEnabled = {1}, enabled = {2}, instancing = {3}",
                on, _globalReceiverEnabled, enabled, m_enableMaterialInstancing);
        }
        RefreshShaderKeywords();
        // Copies are made only in play mode. The last condition skips a call with on false while
        // the component is on and all shaders receive anyway.
        if (!Application.isPlaying || !m_enableMaterialInstancing || _globalReceiverEnabled && enabled && !on) return;
        GameObject[] receivers = GameObject.FindGameObjectsWithTag(ReceiverTag);
        // Shared by the whole pass: renderers with the same original get the same copy, not one
        // each.
        Dictionary<Material, Material> copies = [];
        foreach (GameObject receiver in receivers)
        {
            foreach (Renderer renderer in receiver.GetComponentsInChildren<Renderer>())
            {
                if (renderer is MeshRenderer or SkinnedMeshRenderer) UpdateMaterials(on, renderer, copies);
            }
        }
        ULogFile.Shared.instance.Log("ShadowReceiver count: {0}, material count: {1}", receivers.Length, copies.Count);
    }

    void UpdateMaterials(bool on, Renderer renderer, Dictionary<Material, Material> copies)
    {
        Material?[] materials = renderer.sharedMaterials;
        bool isChanged = false;
        for (int i = 0; i < materials.Length; i++)
        {
            if (materials[i] is not { } material || material == null || material.shader == null) continue;
            if (!copies.TryGetValue(material, out Material? own))
            {
                // Contains is case-sensitive, which is why s_groundShaders lists both T4M and t4m.
                // Materials that fail are not remembered and are tested again for each renderer.
                if (!DoesSupportsProjectorShadow(material) || !Array.Exists(s_groundShaders, material.shader.name.Contains)) continue;
                // The name is the only mark of a copy. Ground becomes Ground(Clone), and the next
                // pass finds that suffix and refreshes the copy instead of copying it again.
                bool isCopy = material.name.Contains("(Clone)");
                if (!isCopy && !on) continue;
                own = isCopy ? material : new Material(material) { name = material.name + "(Clone)" };
                RefreshShaderKeywords(own);
                copies.Add(material, own);
            }
            isChanged |= own != material;
            materials[i] = own;
        }
        // Existing copies map to themselves, so a renderer that already has its own materials
        // isn't written to.
        if (isChanged) renderer.sharedMaterials = materials!;
    }

    static void Set(Material material, string keyword, bool isOn)
    {
        if (isOn) material.EnableKeyword(keyword);
        else material.DisableKeyword(keyword);
    }
}
