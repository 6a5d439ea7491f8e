using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>
/// How strongly all lights light a scene; and two lights of its own, around the viewer and around a chosen spot. Of several, the one that was enabled
/// last rules, and with its end the one before it again.
/// </summary>
public sealed class UserLightSettings : Behaviour
{
    public const float kConstantFac = 1, kQuadraticFac = 25, kToZeroFadeStart = 0.64f;

    const string ViewLightKeyword = "_VIEW_LIGHT_ON", SpotLightKeyword = "_SPOT_POINT_LIGHT_ON";

    public static int _User_GlobalDirectLightIntensity, _User_GlobalIndirectDiffuseIntensity, _User_GlobalIndirectSpecularIntensity, _View_LightColor,
        _View_LightAtten, _SpotPointLight_Position, _SpotPointLight_Color, _SpotPointLight_Atten;

    /// <summary>All that are enabled, in the order in which they became so.</summary>
    static readonly List<UserLightSettings> s_enabled = [];

    /// <summary>Holds for the first commit after the settings are enabled, then becomes simple.</summary>
    public GITuningMode m_GITuningMode = GITuningMode.Simple;
    public float m_GlobalIntensity = 1, m_GlobalDirectLightIntensity = 1, m_GlobalIndirectDiffuseIntensity = 1, m_GlobalIndirectSpecularIntensity = 1;
    public bool m_ViewLight_Enabled;
    public Color m_ViewLight_Color = Color.white;
    public float m_ViewLight_Intensity = 1;
    /// <summary>How the light around the viewer weakens to the sides (spread) and in the direction of the view.</summary>
    public float m_ViewLight_SpreadAttenFactor = kQuadraticFac, m_ViewLight_SpreadRange = 10, m_ViewLight_ViewAttenFactor = kQuadraticFac,
        m_ViewLight_ViewRange = 50;
    public bool m_SpotPointLight_Enabled;
    public Transform? m_SpotPoint;
    public Color m_SpotPointLight_Color = Color.white;
    public float m_SpotPointLight_Intensity = 1;
    /// <summary>Where the light begins to weaken and where it ends, as fractions of its range.</summary>
    public Vector2 m_SpotPointLight_Ramp = new(0.3f, 0.7f);
    public float m_SpotPointLight_Range = 10;
    /// <summary>Of direct light, indirect diffuse and indirect specular light, as they were last committed.</summary>
    Vector3 _intensities = Vector3.one;
    /// <summary>With which they were. Settings that are switched off and on again, or copied, light as before.</summary>
    [Stored] GITuningMode _lastMode = GITuningMode.Simple;

    /// <summary>The complex modes scale each kind of light for itself.</summary>
    public enum GITuningMode { Default = 0, Simple = 1, Complex = 2, Simple_BakedOnly = 3, Complex_BakedOnly = 4 }

    /// <summary>The settings that were enabled last.</summary>
    public static UserLightSettings? active => s_enabled.Count > 0 ? s_enabled[^1] : null;

    /// <summary>The lights that are active at present, or null.</summary>
    public List<UserLightManager.ActiveLight>? lights => UserLightGroup.manager.count == 0 ? null : UserLightGroup.manager.GetCurrentLights(null);

    public bool spotPointLightEnabled
    {
        get => m_SpotPointLight_Enabled;
        set
        {
            if (m_SpotPointLight_Enabled == value) return;
            m_SpotPointLight_Enabled = value;
            CommitShaderUniforms();
        }
    }

    public Transform? spotPoint
    {
        get => m_SpotPoint;
        set
        {
            if (m_SpotPoint == value) return;
            m_SpotPoint = value;
            CommitShaderUniforms();
        }
    }

    public static float CalcQuadFac(float range) => CalcQuadFac(kQuadraticFac, range);
    public static float CalcQuadFac(float factor, float range) => LightColors.QuadraticFactor(factor, range);

    /// <summary>How much light is left at a distance: distSqr is the square of the distance divided by that of the range.</summary>
    public static float AttenuateNormalized(float distSqr)
    {
        if (distSqr > 1) return 0;
        float left = 1 / (kConstantFac + kQuadraticFac * distSqr);
        return distSqr < kToZeroFadeStart ? left : left * (1 - (distSqr - kToZeroFadeStart) / (1 - kToZeroFadeStart));
    }

    public static void SetupPropertyIDs()
    {
        if (_User_GlobalDirectLightIntensity != 0) return;
        _User_GlobalDirectLightIntensity = Shader.PropertyToID("_User_GlobalDirectLightIntensity");
        _User_GlobalIndirectDiffuseIntensity = Shader.PropertyToID("_User_GlobalIndirectDiffuseIntensity");
        _User_GlobalIndirectSpecularIntensity = Shader.PropertyToID("_User_GlobalIndirectSpecularIntensity");
        _View_LightColor = Shader.PropertyToID("_View_LightColor");
        _View_LightAtten = Shader.PropertyToID("_View_LightAtten");
        _SpotPointLight_Position = Shader.PropertyToID("_SpotPointLight_Position");
        _SpotPointLight_Color = Shader.PropertyToID("_SpotPointLight_Color");
        _SpotPointLight_Atten = Shader.PropertyToID("_SpotPointLight_Atten");
    }

    public static void ResetToDefault()
    {
        SetupPropertyIDs();
        SetIntensities(Vector3.one);
        Shader.SetGlobalVector(_SpotPointLight_Atten, default);
        Shader.DisableKeyword(ViewLightKeyword);
        Shader.DisableKeyword(SpotLightKeyword);
    }

    public void SetGlobalLightIntensity(float direct, float indirectDiffuse, float indirectSpecular, float global)
    {
        (m_GlobalDirectLightIntensity, m_GlobalIndirectDiffuseIntensity, m_GlobalIndirectSpecularIntensity, m_GlobalIntensity) =
            (direct, indirectDiffuse, indirectSpecular, global);
        CommitShaderUniforms();
    }

    public void OnGlobalLightIntensityChanged() => CommitShaderUniforms();
    public void OnViewLightChanged() => CommitShaderUniforms();
    public void OnSpotPointLightChanged() => CommitShaderUniforms();

    /// <summary>Has the shaders light by these settings, also when others were enabled later.</summary>
    public void CommitShaderUniforms()
    {
        if (!isActiveAndEnabled)
        {
            if (active == null) ResetToDefault();
            return;
        }
        Vector3 each = m_GITuningMode is GITuningMode.Complex or GITuningMode.Complex_BakedOnly
            ? new Vector3(m_GlobalDirectLightIntensity, m_GlobalIndirectDiffuseIntensity, m_GlobalIndirectSpecularIntensity) : Vector3.one;
        (_intensities, _lastMode) = (each * m_GlobalIntensity, m_GITuningMode);
        Commit();
    }

    /// <summary>Writes the values for the shaders; the intensities as they were last worked out.</summary>
    void Commit()
    {
        SetupPropertyIDs();
        SetIntensities(_intensities);
        CommitViewLight();
        CommitSpotLight();
    }

    void CommitViewLight()
    {
        if (!Switch(ViewLightKeyword, m_ViewLight_Enabled, m_ViewLight_Color, m_ViewLight_Intensity)) return;
        Shader.SetGlobalColor(_View_LightColor, LightColors.Scale(m_ViewLight_Color, m_ViewLight_Intensity, m_ViewLight_Intensity));
        Shader.SetGlobalVector(_View_LightAtten, new Vector4(
            CalcQuadFac(m_ViewLight_SpreadAttenFactor, m_ViewLight_SpreadRange), CalcQuadFac(m_ViewLight_ViewAttenFactor, m_ViewLight_ViewRange),
            m_ViewLight_SpreadRange, m_ViewLight_ViewRange));
    }

    void CommitSpotLight()
    {
        if (!Switch(SpotLightKeyword, m_SpotPointLight_Enabled, m_SpotPointLight_Color, m_SpotPointLight_Intensity))
        {
            Shader.SetGlobalVector(_SpotPointLight_Atten, default);
            return;
        }
        Vector3 place = (m_SpotPoint != null ? m_SpotPoint : transform).position;
        float range = m_SpotPointLight_Range = System.MathF.Max(m_SpotPointLight_Range, 0.01f);
        Shader.SetGlobalColor(_SpotPointLight_Color, LightColors.Scale(m_SpotPointLight_Color, m_SpotPointLight_Intensity, m_SpotPointLight_Intensity));
        Shader.SetGlobalVector(_SpotPointLight_Position, new Vector4(place.x, place.y, place.z, 0));
        Shader.SetGlobalVector(_SpotPointLight_Atten, new Vector4(CalcQuadFac(range), 1 / range, m_SpotPointLight_Ramp.x, m_SpotPointLight_Ramp.y));
    }

    void OnEnable()
    {
        s_enabled.Add(this);
        if (m_GITuningMode == GITuningMode.Simple) m_GITuningMode = _lastMode;
        CommitShaderUniforms();
        m_GITuningMode = GITuningMode.Simple;
    }

    void Update()
    {
        // The spot may move.
        if (m_SpotPointLight_Enabled && active == this) Commit();
    }

    void OnDisable()
    {
        s_enabled.Remove(this);
        if (active is { } before) before.Commit();
        else ResetToDefault();
    }

    void OnApplicationQuit() => ResetToDefault();

    static void SetIntensities(Vector3 intensities)
    {
        Shader.SetGlobalFloat(_User_GlobalDirectLightIntensity, intensities.x);
        Shader.SetGlobalFloat(_User_GlobalIndirectDiffuseIntensity, intensities.y);
        Shader.SetGlobalFloat(_User_GlobalIndirectSpecularIntensity, intensities.z);
    }

    /// <summary>A black light switches its keyword off.</summary>
    static bool Switch(string keyword, bool enabled, in Color color, float intensity)
    {
        bool on = enabled && intensity > 0 && LightColors.Luminance(color) != 0;
        if (on != Shader.IsKeywordEnabled(keyword))
        {
            if (on) Shader.EnableKeyword(keyword);
            else Shader.DisableKeyword(keyword);
        }
        return on;
    }
}
