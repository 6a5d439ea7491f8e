using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>
/// Makes the lights below its object the game's own: the engine no longer lights with them, the best of them light through
/// <see cref="UserLightManager"/>.
/// </summary>
public sealed class UserLightGroup : UniqueTicker<UserLightGroup>
{
    static readonly UserLightManager s_manager = new();

    /// <summary>Seconds in which a light becomes less important; 0 for never.</summary>
    public float m_period;
    public float m_lifeAtten = UserLightManager.LightAttenFactor;
    /// <summary>Seconds until a light that had to go may come back; below 0 it stays dark until its group is switched on again.</summary>
    public float m_cd;
    List<Light>? _lights;
    List<UserLightInfo>? _userLights;

    public static UserLightManager manager => s_manager;

    public void RemoveAll()
    {
        if (_userLights is not { Count: > 0 }) return;
        for (int i = 0; i < _userLights.Count; i++)
        {
            UserLightInfo? info = _userLights[i];
            s_manager.Remove(info);
            UserLightInfo.Free(ref info);
        }
        _userLights.Clear();
        if (s_manager.count == 0) s_manager.OnDisable();
    }

    protected override void OnStaticUpdate() => s_manager.Tick(deltaTime);
    protected override void OnStaticUninitialize() => s_manager.OnDisable();

    void OnEnable()
    {
        _lights ??= [];
        GetComponentsInChildren(false, _lights);
        if (_lights.Count == 0) return;
        _userLights ??= new List<UserLightInfo>(_lights.Count);
        _userLights.Clear();
        foreach (Light light in _lights)
        {
            light.enabled = false;
            (light.renderMode, light.cullingMask, light.type) = (LightRenderMode.ForceVertex, -1, LightType.Point);
            UserLightInfo info = UserLightInfo.Allocate();
            (info.light, info.ower) = (light, this);
            _userLights.Add(info);
            s_manager.Add(info);
        }
        _lights.Clear();
    }

    void OnDisable() => RemoveAll();
    void OnApplicationQuit() => RemoveAll();
}
