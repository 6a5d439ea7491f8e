using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// Real shadows of models: one small camera looks along the light at all that cast, and what receives shadows finds its picture in a global texture.
/// Either the picture is black where a model stands (projector mode), or it holds distances.
/// </summary>
[ExecutionOrder(400)]
public sealed partial class ShadowRenderer : BehaviourSingleton<ShadowRenderer>
{
    /// <summary>Values of a material's "_ShadowType".</summary>
    public const int ShadowType_Off = 0, ShadowType_Builtin = 1, ShadowType_Projector = 2;

    public const string Shader_WriteDepth = "Fernhollow/Postprocess/WriteDepth", Shader_Projector = "Fernhollow/Plume/Internal-ShadowCaster-Projector";
    public const string Shader_Blur = "Fernhollow/Postprocess/GaussianBlur";
    const int SmallestPicture = 64;

    static readonly int s_world2Shadow = Shader.PropertyToID("_MyWorld2ShadowProj"), s_shadowMap = Shader.PropertyToID("_MyShadowMap");
    static readonly int s_intensity = Shader.PropertyToID("_ShadowIntensity"), s_depthParams = Shader.PropertyToID("_ShadowDepthBufferParams");
    static readonly RenderTextureFormat[] s_formats = [RenderTextureFormat.R8, RenderTextureFormat.RHalf, RenderTextureFormat.RGB565, RenderTextureFormat.ARGB4444];

    /// <summary>Told when shadows begin and end.</summary>
    public static BetterEvent<bool> onEnabledCallback;

    /// <summary>Layers whose models cast.</summary>
    public LayerMask m_layerMask;
    public float m_intensity = 0.4f;
    public bool m_projectorMode = true;
    /// <summary>In projector mode only.</summary>
    public bool m_blur = true;
    /// <summary>In texels.</summary>
    public float m_blurSize = 0.5f;
    public int m_blurRepeat = 1;
    public bool m_debug;

    readonly ShadowCasters _casters = new();
    Camera? m_shadowCamera;
    Shader? m_renderDepthShader;
    Material? m_blurMat;
    RenderTexture? m_depthMap;
    int m_resolution = 256;
    /// <summary>The picture shows casters that may have gone.</summary>
    bool _isDrawn;
    bool m_hasQuit;

    /// <summary>The device can draw the casters.</summary>
    public bool isSupported { get; private set; }

    /// <summary>Squared distance from the camera up to which models cast; 0 stands for the usual one.</summary>
    public float maxShadowCasterDistanceSq
    {
        get => _casters.maxDistanceSq;
        set => _casters.maxDistanceSq = value == 0 ? ShadowCasters.Default_MaxShadowCasterDistanceSq : value;
    }

    public void ResetCullingDistance() => maxShadowCasterDistanceSq = 0;
    public int GetShadowResolution() => m_resolution;
    public void SetDebugMode(bool on) => m_debug = on;

    public static int GetPlayModeLayerMask() => LayerUtils.LayerToMask(LayerUtils.IgnoreRaycast) | LayerUtils.UnitMask;
    public static int GetCutsceneModeLayerMask() => 0;

    /// <summary>The side of the picture: the next power of two, from 64 up to what the device can.</summary>
    public void SetShadowResolution(int size)
    {
        int wanted = (int)System.Numerics.BitOperations.RoundUpToPowerOf2((uint)Math.Max(size, SmallestPicture));
        m_resolution = Math.Min(wanted, SystemInfo.maxTextureSize);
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
        if (m_shadowCamera != null) m_shadowCamera.cullingMask = mask.value;
    }

    /// <summary>Makes everything anew for the present settings.</summary>
    /// <param name="active">Whether the component is switched on counts in its place.</param>
    public void DoReset(bool active)
    {
        DestroyPictures();
        if (!m_hasQuit && enabled) SetUp();
        RefreshInstancedShadowReceivers(enabled && !m_hasQuit);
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
        m_hasQuit = true;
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
        if (m_shadowCamera == null || m_depthMap == null || m_renderDepthShader == null) return;
        // Nobody sees the picture of a hidden game.
        if (EngineHost.Current is { IsPaused: true }) return;
        m_shadowCamera.cullingMask = m_layerMask.value;
        _casters.Collect(m_layerMask.value);
        if (_casters.count > 0)
        {
            _casters.Fit(m_shadowCamera);
            Publish();
            _casters.Draw(m_shadowCamera, m_renderDepthShader);
            if (m_projectorMode && m_blur) Blur(m_depthMap);
            _isDrawn = true;
        }
        else if (_isDrawn) ClearPicture();
    }

    void SetUp()
    {
        m_renderDepthShader = FindShader(m_projectorMode ? Shader_Projector : Shader_WriteDepth);
        if (m_renderDepthShader == null || Array.Find(s_formats, SystemInfo.SupportsRenderTextureFormat) is not (not 0 and var format))
        {
            enabled = false;
            return;
        }
        isSupported = true;
        m_depthMap = new RenderTexture(m_resolution, m_resolution, 0, format) { wrapMode = TextureWrapMode.Clamp, filterMode = FilterMode.Bilinear };
        m_shadowCamera = EngineUtils.RequireComponent<Camera>(gameObject)!;
        // It draws when it is told to.
        m_shadowCamera.enabled = false;
        m_shadowCamera.cullingMask = m_layerMask.value;
        m_shadowCamera.backgroundColor = Color.white;
        m_shadowCamera.clearFlags = CameraClearFlags.SolidColor;
        (m_shadowCamera.depth, m_shadowCamera.orthographic, m_shadowCamera.depthTextureMode) = (-1, true, DepthTextureMode.None);
        (m_shadowCamera.allowMSAA, m_shadowCamera.allowHDR, m_shadowCamera.targetTexture) = (false, false, m_depthMap);
        Publish();
        ClearPicture();
    }

    void DestroyPictures()
    {
        if (m_shadowCamera != null) m_shadowCamera.targetTexture = null;
        if (m_depthMap != null) DestroyImmediate(m_depthMap);
        if (m_blurMat != null) DestroyImmediate(m_blurMat);
        (m_depthMap, m_blurMat, _isDrawn) = (null, null, false);
    }

    void Publish()
    {
        Camera camera = m_shadowCamera!;
        float near = camera.nearClipPlane, ratio = camera.farClipPlane / near;
        Shader.SetGlobalMatrix(s_world2Shadow, camera.projectionMatrix * camera.worldToCameraMatrix);
        Shader.SetGlobalTexture(s_shadowMap, m_depthMap);
        Shader.SetGlobalFloat(s_intensity, Math.Clamp(1 - m_intensity, 0, 1));
        Shader.SetGlobalVector(s_depthParams, new Vector4(1 - ratio, ratio, (1 - ratio) / camera.farClipPlane, ratio / camera.farClipPlane));
    }

    void ClearPicture()
    {
        _isDrawn = false;
        RenderTexture? before = RenderTexture.active;
        RenderTexture.active = m_depthMap;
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
        if (m_blurMat == null)
        {
            Shader? shader = FindShader(Shader_Blur);
            m_blur = shader != null;
            if (shader == null) return;
            m_blurMat = new Material(shader);
        }
        m_blurMat.SetFloat(ShaderCache.PropId_TexelSize, m_blurSize / m_resolution);
        RenderTexture other = RenderTexture.GetTemporary(picture.width, picture.height, 0, picture.format);
        try
        {
            for (int i = 0; i < m_blurRepeat; i++)
            {
                m_blurMat.DisableKeyword("USE_VBLUR");
                Graphics.Blit(picture, other, m_blurMat);
                m_blurMat.EnableKeyword("USE_VBLUR");
                Graphics.Blit(other, picture, m_blurMat);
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
        string[] formats = Array.ConvertAll(Enum.GetValues<RenderTextureFormat>(), static format => $"{format} = {SystemInfo.SupportsRenderTextureFormat(format)}");
        ULogFile.Shared.instance.Log("Check supported render texture format on {0}\r\n{1}", Application.platform, string.Join("\r\n", formats));
    }

    static Shader? FindShader(string name)
    {
        if (ShaderCache.Find(name) is { isSupported: true } shader) return shader;
        ULogFile.Shared.instance.Log("Shader: {0} not found or not support", name);
        return null;
    }
}
