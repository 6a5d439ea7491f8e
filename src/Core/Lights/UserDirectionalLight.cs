/*
 * Feeds one light's colour and direction to the shaders through global properties and a keyword.
 * OnEnable counts the instance and binds its light, LateUpdate uploads the values each frame, and
 * the last instance to be disabled resets the properties and the keyword. The count, the shared
 * instance and the shader state are static, so several instances would write to the same
 * properties.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Makes its object's light the game's own directional one, which the shaders work out for each vertex.</summary>
public sealed class UserDirectionalLight : Behaviour
{
    public const string ShaderKeyword = "_USER_VERTEX_DIRECTIONAL_LIGHT_ON";

    static int s_idDirection, s_idColor, s_instanceCount;
    static UserDirectionalLight? s_sharedInstance;

    Light? _light;

    /// <summary>
    /// An id of 0 means not looked up yet.
    /// </summary>
    public static int _User_WorldSpaceLightPos0 => s_idDirection != 0 ? s_idDirection : s_idDirection = Shader.PropertyToID("_User_WorldSpaceLightPos0");
    public static int _User_LightColor0 => s_idColor != 0 ? s_idColor : s_idColor = Shader.PropertyToID("_User_LightColor0");
    public static UserDirectionalLight? sharedInstance => s_sharedInstance;

    public static void ResetShaderProperties()
    {
        Shader.SetGlobalVector(_User_WorldSpaceLightPos0, default);
        Shader.SetGlobalColor(_User_LightColor0, Color.black);
    }

    public void Bind()
    {
        // Keeps a repeated call from blanking the shader values of a light that is already bound.
        if (_light != null) return;
        _light = FixLight();
        if (_light != null) ResetShaderProperties();
    }

    /// <summary>The engine no longer lights with it.</summary>
    public Light? FixLight()
    {
        if (!TryGetComponent(out Light? light)) return null;
        light.enabled = false;
        (light.type, light.renderMode) = (LightType.Directional, LightRenderMode.ForceVertex);
        return light;
    }

    void OnEnable()
    {
        if (s_sharedInstance == null) s_sharedInstance = this;
        s_instanceCount++;
        Bind();
        if (_light != null) Shader.EnableKeyword(ShaderKeyword);
        if (s_instanceCount > 1)
            ULogFile.Shared.instance.LogError("More than 1 UserDirectionalLight have been found in scene: {0}", SceneManager.GetActiveScene().path);
    }

    void LateUpdate()
    {
        // Uploads only while the engine's own light is off, as FixLight leaves it.
        if (_light == null || _light.enabled) return;
        Color color = LightColors.Scale(_light.color, _light.intensity, 1);
        // Set before the brightness test, so that a light dimmed to 0 also goes dark in the
        // shaders.
        Shader.SetGlobalColor(_User_LightColor0, color);
        // A light that is out keeps its direction.
        if (LightColors.Luminance(color) <= 0) return;
        Vector3 forward = transform.forward;
        // Points towards the light, against its forward axis: one shining straight down, (0, -1,
        // 0), gives (0, 1, 0, 0). The last component of 0 marks a direction instead of a position.
        Shader.SetGlobalVector(_User_WorldSpaceLightPos0, new Vector4(-forward.x, -forward.y, -forward.z, 0));
    }

    void OnDisable()
    {
        // Makes the next OnEnable look the light up and switch it off again.
        _light = null;
        if (--s_instanceCount > 0) return;
        s_instanceCount = 0;
        ResetShaderProperties();
        Shader.DisableKeyword(ShaderKeyword);
    }

    void OnDestroy()
    {
        // Disabling keeps the shared instance; only its own destruction frees the place for the
        // next one enabled.
        if (s_sharedInstance == this) s_sharedInstance = null;
    }
}
