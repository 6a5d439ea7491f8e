using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>Makes the lights below its object the game's own: the engine no longer lights with them, the best of them light through <see cref="UserLightManager"/>.</summary>
public sealed class UserLightGroup : UniqueTicker<UserLightGroup>
{
    static readonly UserLightManager s_manager = new();

    /// <summary>Seconds in which a light becomes less important; 0 for never.</summary>
    public float m_period;
    public float m_lifeAtten = UserLightManager.LightAttenFactor;
    /// <summary>Seconds until a light that had to go may come back; below 0 it stays dark.</summary>
    public float m_cd = -1;
    [NotStored] List<Light>? m_lights;
    [NotStored] List<UserLightInfo>? m_userLights;

    public static UserLightManager manager => s_manager;

    public void RemoveAll()
    {
        for (int i = 0; i < m_userLights?.Count; i++)
        {
            UserLightInfo? info = m_userLights[i];
            UserLightInfo.Free(ref info);
        }
        m_userLights?.Clear();
        if (m_lights is not { Count: > 0 }) return;
        foreach (Light light in m_lights) s_manager.Remove(light);
        if (s_manager.count == 0) s_manager.OnDisable();
        m_lights.Clear();
    }

    protected override void OnStaticUpdate() => s_manager.Tick(deltaTime);
    protected override void OnStaticUninitialize() => s_manager.OnDisable();

    void OnEnable()
    {
        m_lights ??= [];
        GetComponentsInChildren(false, m_lights);
        if (m_lights.Count == 0) return;
        m_userLights ??= new List<UserLightInfo>(m_lights.Count);
        m_userLights.Clear();
        foreach (Light light in m_lights)
        {
            light.enabled = false;
            (light.renderMode, light.cullingMask, light.type) = (LightRenderMode.ForceVertex, -1, LightType.Point);
            UserLightInfo info = UserLightInfo.Allocate();
            (info.light, info.ower) = (light, this);
            m_userLights.Add(info);
            s_manager.Add(info);
        }
    }

    void OnDisable() => RemoveAll();
    void OnApplicationQuit() => RemoveAll();
}
