/*
 * Decides which registered lights get a place in the shaders and which have to give theirs up.
 * _CollectLights filters the records by state and camera view, weighs them, and fills m_candidates
 * and the shorter, ordered m_best. _FadeOutLights then marks the active lights that are missing
 * from m_best, and _FadeInLights gives free places to the heaviest waiting candidates. The order
 * matters: collecting stamps seenFrame with _frame, and fading out compares the two.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

partial class UserLightManager
{
    public void SetupCamera() => m_cameraRef = EngineUtils.mainCamera;

    /// <summary>
    /// The sphere tested is a quarter larger than the light's range, so a range of 8 is tested as
    /// 10 and the light counts as in view slightly before its reach touches the frustum.
    /// </summary>
    public bool CheckLightInView(Light light, MathLib.GPlane[]? planes) => planes != null && TestSphereWithPlanes(planes, light.transform.position, light.range * 1.25f);

    /// <summary>
    /// Sorts descending: a negative result means that x weighs more. Callers test for &lt;= 0, so
    /// on equal weights the light found first stays ahead.
    /// </summary>
    public int Light_Comparison(UserLightInfo x, UserLightInfo y) => y.weight.CompareTo(x.weight);

    public static bool TestSphereWithPlanes(MathLib.GPlane[] planes, in Vector3 center, float radius)
    {
        foreach (ref readonly MathLib.GPlane plane in planes.AsSpan())
        {
            if (plane.a * center.x + plane.b * center.y + plane.c * center.z + plane.d < -radius) return false;
        }
        return true;
    }

    public static void InsertionSort<T>(IList<T> list, Comparison<T> comparison) => ListExtra.InsertionSort(list, comparison);

    void _CollectLights()
    {
        m_candidates.Clear();
        m_best.Clear();
        SetupCamera();
        MathLib.GPlane[] planes = MathLib.GetCameraFrustumPlanes(out bool hasPlanes, m_cameraRef);
        foreach ((int id, UserLightInfo info) in m_allLights)
        {
            if (info.light == null) m_removeList.Add(id);
            else if (IsCandidate(info, info.light) && (!hasPlanes || CheckLightInView(info.light, planes))) AddCandidate(info, info.light);
        }
        // The ids are removed only after the loop, so that m_allLights does not change while it is
        // enumerated.
        foreach (int id in m_removeList) m_allLights.Remove(id);
        m_removeList.Clear();
    }

    /// <summary>The engine's own lights light already.</summary>
    static bool IsCandidate(UserLightInfo info, Light light) =>
        light.type == LightType.Point && !light.enabled && light.gameObject.activeInHierarchy && light.renderMode == LightRenderMode.ForceVertex
        && light.intensity > 0 && light.range > 0 && LightColors.Luminance(light.color) > 0 && info.coldDownMS >= 0;

    void AddCandidate(UserLightInfo info, Light light)
    {
        (info.isNew, info.seenFrame) = (info.seenFrame != _frame - 1, _frame);
        // A light that was no candidate in the frame before starts to age anew, so this must come
        // before the weight, which reads liveTime.
        if (info.isNew) info.ResetTimer();
        info.weight = _CalcUserLightSortValue(info, light);
        m_candidates.Add(info);
        // Only those that can get a place need an order.
        if (m_best.Count >= _MaxLightCount && (_MaxLightCount == 0 || Light_Comparison(m_best[^1], info) <= 0)) return;
        if (m_best.Count == _MaxLightCount) m_best.RemoveAt(m_best.Count - 1);
        m_best.Add(info);
        InsertionSort(m_best, m_lightComparison ??= Light_Comparison);
    }

    /// <summary>The light's bounce intensity is its rank, and comes before its brightness: the lower the better.</summary>
    static float _CalcUserLightSortValue(UserLightInfo info, Light light)
    {
        float life = info.ower != null && info.ower.m_period > 0 ? MathF.Max(1 / (info.ower.m_lifeAtten / info.ower.m_period * info.liveTime + 1), 0.001f) : 1;
        // Brightness gives 0 to 100 and rank adds 100 / (bounce + 1): 100 for a bounce intensity
        // of 0, 50 for 1, 25 for 3.
        return Math.Clamp(life * LightColors.Luminance(light.color) * light.intensity, 0, 100) + 100 / (MathF.Max(light.bounceIntensity, 0) + 1);
    }

    void _FadeOutLights()
    {
        // A light that was not collected in this frame is dropped at once; one that was collected
        // but is outside m_best fades out first.
        foreach ((int id, ActiveLight entry) in m_curLights)
        {
            // The record of a light that left may be another one's by now.
            if (entry.light == null || entry.info!.seenFrame != _frame || !ReferenceEquals(entry.info.light, entry.light)) m_removeList.Add(id);
            else if (!IsAmongBest(entry.light)) entry.state = ActiveLight.State.FadeOut;
        }
        RemoveListed();
    }

    bool IsAmongBest(Light light)
    {
        foreach (UserLightInfo info in m_best)
        {
            if (ReferenceEquals(info.light, light)) return true;
        }
        return false;
    }

    void _FadeInLights()
    {
        // Ends because each light added is skipped by the next search. Lights fading out still
        // fill their places, so a successor waits for them to leave.
        while (m_curLights.Count < _MaxLightCount && FindBestWaiting() is { } info)
        {
            int id = info.light!.instanceId;
            ActiveLight entry = SimplePool<ActiveLight>.sharedInstance.Allocate();
            (entry.instanceId, entry.light, entry.info) = (id, info.light, info);
            // What comes into view is lit already.
            (entry.state, entry.fade) = info.isNew ? (ActiveLight.State.New, 1) : (ActiveLight.State.FadeIn, 0);
            m_curLights.Add(id, entry);
        }
    }

    UserLightInfo? FindBestWaiting()
    {
        int now = Utils.GetSystemTicksMS();
        UserLightInfo? best = null;
        foreach (UserLightInfo info in m_candidates)
        {
            if (now < info.coldDownMS || best != null && Light_Comparison(best, info) <= 0 || m_curLights.ContainsKey(info.light!.instanceId)) continue;
            best = info;
        }
        return best;
    }
}
