using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>
/// The engine's lights are few and dear. Of the game's many small ones this chooses the eight that matter most to the main camera, fades them in and out,
/// and hands them to the shaders, which light with them.
/// </summary>
public sealed partial class UserLightManager
{
    public const float LightAttenFactor = 25;

    /// <summary>0, 4 or 8.</summary>
    static int _MaxLightCount = 8;

    readonly float m_fadeInSpeed = 5, m_fadeOutSpeed = 5, m_fadeTimeOffset = 0.25f;
    readonly Dictionary<int, UserLightInfo> m_allLights = [];
    /// <summary>What could be chosen in this frame.</summary>
    readonly List<UserLightInfo> m_candidates = [];
    /// <summary>As many of them as there are places, best first.</summary>
    readonly List<UserLightInfo> m_best = [];
    readonly Dictionary<int, ActiveLight> m_curLights = [];
    readonly List<int> m_removeList = [];
    /// <summary>Begins where no light has been seen.</summary>
    int _frame = 1;
    Comparison<UserLightInfo>? m_lightComparison;
    Camera? m_cameraRef;

    public enum MaxLightCount { None = 0, Max4 = 1, Max8 = 2 }

    /// <summary>A light that the shaders know.</summary>
    public sealed class ActiveLight
    {
        public int instanceId;
        public Light? light;
        public State state;
        /// <summary>Beyond 0 and 1 it counts the time that the light rests there.</summary>
        public float fade;
        public UserLightInfo? info;

        public enum State { None = 0, New = 1, FadeIn = 2, FadeOut = 3 }

        static ActiveLight()
        {
            SimplePool<ActiveLight>.CreateInstance = static () => new ActiveLight();
            SimplePool<ActiveLight>.DtorFunc = static light => (light.instanceId, light.light, light.state, light.fade, light.info) = (0, null, State.None, 0, null);
        }
    }

    public static MaxLightCount maxLightCount
    {
        get
        {
            if (_MaxLightCount is not (0 or 4 or 8)) _MaxLightCount = 4;
            return (MaxLightCount)(_MaxLightCount / 4);
        }
        set => _MaxLightCount = value switch { MaxLightCount.None => 0, MaxLightCount.Max8 => 8, _ => 4 };
    }

    public int count => m_allLights.Count;

    public void Add(UserLightInfo info)
    {
        if (info.light == null) return;
        int id = info.light.instanceId;
        m_allLights[id] = info;
        // The light keeps its place when its group was off for a moment, but not the record that went back to the pool.
        if (m_curLights.TryGetValue(id, out ActiveLight? entry)) entry.info = info;
    }

    public bool Remove(Light? light) => light != null && m_allLights.Remove(light.instanceId);
    public bool IsActived(Light? light) => light != null && m_curLights.ContainsKey(light.instanceId);

    public List<ActiveLight> GetCurrentLights(List<ActiveLight>? buffer)
    {
        buffer ??= [];
        buffer.Clear();
        buffer.AddRange(m_curLights.Values);
        return buffer;
    }

    /// <summary>Once a frame.</summary>
    public void Tick(float dt)
    {
        _frame++;
        ResetShaderUniforms();
        _CollectLights();
        _FadeOutLights();
        _FadeInLights();
        _PackLights(dt);
        CommitShaderUniforms();
    }

    /// <summary>The records stay with their groups.</summary>
    public void Clear()
    {
        m_cameraRef = null;
        m_allLights.Clear();
        m_candidates.Clear();
        m_best.Clear();
        foreach (ActiveLight light in m_curLights.Values) Free(light);
        m_curLights.Clear();
        m_removeList.Clear();
    }

    public void OnDisable()
    {
        ResetShaderUniforms();
        CommitShaderUniforms();
        Clear();
    }

    void _PackLights(float dt)
    {
        int packed = 0;
        foreach ((int id, ActiveLight entry) in m_curLights)
        {
            // Those beyond the limit are on their way out, and have to get there.
            if (entry.light != null && packed < Math.Max(1, _MaxLightCount)) Stage(packed++, entry.light, _EaseFade(entry));
            if (entry.light == null || !_UpdateLightRef(entry, dt)) m_removeList.Add(id);
        }
        RemoveListed();
        m_User_LightCount = packed;
    }

    void RemoveListed()
    {
        foreach (int id in m_removeList)
        {
            if (m_curLights.Remove(id, out ActiveLight? light)) Free(light);
        }
        m_removeList.Clear();
    }

    static void Free(ActiveLight? light) => SimplePool<ActiveLight>.sharedInstance.Free(ref light);

    /// <summary>False once the light has left.</summary>
    bool _UpdateLightRef(ActiveLight entry, float dt)
    {
        switch (entry.state)
        {
            case ActiveLight.State.FadeIn:
                entry.fade += m_fadeInSpeed * dt;
                if (entry.fade > m_fadeInSpeed * m_fadeTimeOffset + 1) entry.state = ActiveLight.State.None;
                return true;
            case ActiveLight.State.FadeOut:
                entry.fade -= m_fadeOutSpeed * dt;
                if (entry.fade > -(m_fadeOutSpeed * m_fadeTimeOffset)) return true;
                UserLightInfo info = entry.info!;
                info.coldDownMS = info.ower != null && info.ower.m_cd >= 0 ? Utils.GetSystemTicksMS() + (int)(info.ower.m_cd * 1000) : -1;
                return false;
            default:
                entry.fade = 1;
                return true;
        }
    }

    static float _EaseFade(ActiveLight entry)
    {
        float t = Math.Clamp(entry.fade, 0, 1);
        return entry.state is ActiveLight.State.FadeIn or ActiveLight.State.FadeOut ? t * t * (3 - 2 * t) : t;
    }
}
