/*
 * Keeps a record for each registered light and, once a frame, hands the most important ones to the
 * shaders as global uniforms. Tick runs the steps in a fixed order: blacken the slots, collect and
 * weigh the visible lights, mark the active ones that lost their place, fill free places, pack the
 * active lights into slots while their fades advance, and commit. Fading out relies on the
 * seenFrame stamps made while collecting. _removeList is shared by several steps, and each of them
 * leaves it empty for the next. Records belong to the groups, while ActiveLight entries come from
 * a pool and are freed here.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>
/// The engine's lights are few and dear. Of the game's many small ones this chooses the eight that matter most to the main camera, fades them in and out,
/// and hands them to the shaders, which light with them.
/// </summary>
public sealed class UserLightManager
{
    /// <summary>
    /// Also the default of UserLightGroup.m_lifeAtten, so a change here alters how lights age as
    /// well as how they weaken with distance.
    /// </summary>
    public const float LightAttenFactor = 25;

    /// <summary>0, 4 or 8.</summary>
    static int s_maxLightCount = 8;
    public static int _User_4LightPosX0, _User_4LightPosY0, _User_4LightPosZ0, _User_4LightAtten0, _User_4LightPosX1, _User_4LightPosY1, _User_4LightPosZ1,
        _User_4LightAtten1, _User_LightColor, _User_LightCount;

    /// <summary>
    /// Speeds are in fade units per second, so 5 takes a light from dark to full in 0.2 seconds.
    /// The offset is the time in seconds that a light then remains in its fading state.
    /// </summary>
    readonly float _fadeInSpeed = 5, _fadeOutSpeed = 5, _fadeTimeOffset = 0.25f;
    /// <summary>
    /// Keyed by the light's instance id. When several groups hold the same light, the value is the
    /// record added last, and the others hang below it through covered.
    /// </summary>
    readonly Dictionary<int, UserLightInfo> _allLights = [];
    /// <summary>All lights that can be chosen in this frame.</summary>
    readonly List<UserLightInfo> _candidates = [];
    /// <summary>The candidates that get a place, the most important first.</summary>
    readonly List<UserLightInfo> _best = [];
    /// <summary>
    /// Keyed by instance id too. Lights that are fading out stay in here and keep their place until
    /// they have finished.
    /// </summary>
    readonly Dictionary<int, ActiveLight> _curLights = [];
    readonly List<int> _removeList = [];
    /// <summary>Starts at 1, since 0 is the last frame of lights that were never seen.</summary>
    int _frame = 1;
    /// <summary>
    /// Kept so that sorting does not create a new delegate for every candidate.
    /// </summary>
    Comparison<UserLightInfo>? _lightComparison;
    Camera? _cameraRef;

    // Shader values: each vector holds one number for each of four lights.
    Vector4 _user4LightPosX0, _user4LightPosY0, _user4LightPosZ0, _user4LightAtten0, _user4LightPosX1, _user4LightPosY1, _user4LightPosZ1, _user4LightAtten1;
    /// <summary>
    /// Eight is the largest limit that maxLightCount can set; Stage writes by slot without
    /// checking.
    /// </summary>
    readonly Vector4[] _userLightColor = new Vector4[8];
    int _userLightCount;

    /// <summary>
    /// Each value is the number of lights divided by four, which the maxLightCount getter relies
    /// on.
    /// </summary>
    public enum MaxLightCount { None = 0, Max4 = 1, Max8 = 2 }

    /// <summary>A light that is passed to the shaders.</summary>
    public sealed class ActiveLight
    {
        public int instanceId;
        public Light? light;
        public State state;
        /// <summary>From 0 to 1. Beyond these values it counts how long the light has been fully faded in or out.</summary>
        public float fade;
        public UserLightInfo? info;

        public enum State { None = 0, New = 1, FadeIn = 2, FadeOut = 3 }

        static ActiveLight()
        {
            SimplePool<ActiveLight>.CreateInstance = static () => new ActiveLight();
            SimplePool<ActiveLight>.DtorFunc =
                static light => (light.instanceId, light.light, light.state, light.fade, light.info) = (0, null, State.None, 0, null);
        }
    }

    public static MaxLightCount maxLightCount
    {
        get
        {
            if (s_maxLightCount is not (0 or 4 or 8)) s_maxLightCount = 4;
            return (MaxLightCount)(s_maxLightCount / 4);
        }
        // A value outside the enum falls back to 4 lights, as Max4 does.
        set => s_maxLightCount = value switch { MaxLightCount.None => 0, MaxLightCount.Max8 => 8, _ => 4 };
    }

    /// <summary>
    /// Counts registered lights, whether or not they are lit. A group shuts the manager down when
    /// this reaches 0.
    /// </summary>
    public int count => _allLights.Count;

    public void Add(UserLightInfo info)
    {
        if (info.light == null) return;
        int id = info.light.instanceId;
        // If group A and then group B add the same light, B's record becomes the current one and
        // covers A's. Adding the current record again changes nothing, which keeps it from
        // covering itself.
        if (_allLights.TryGetValue(id, out UserLightInfo? before) && before != info) info.covered = before;
        SetRecord(id, info);
    }

    /// <summary>Takes out the record of one group. Another one that has the same light keeps it.</summary>
    internal void Remove(UserLightInfo info)
    {
        if (info.light is null || !_allLights.TryGetValue(info.light.instanceId, out UserLightInfo? record)) return;
        if (record == info)
        {
            // The covered record takes over, also in the active entry, so the light stays lit
            // without a break. With none covered only the registration goes here; an active entry
            // is dropped by FadeOutLights in the next Tick.
            if (info.covered == null) _allLights.Remove(info.light.instanceId);
            else SetRecord(info.light.instanceId, info.covered);
            return;
        }
        // The record lies further down, so the chain is searched for the one above it and closed
        // around it: with C over B over A, removing B leaves C over A.
        for (; record != null; record = record.covered)
        {
            if (record.covered == info) record.covered = info.covered;
        }
    }

    void SetRecord(int id, UserLightInfo info)
    {
        _allLights[id] = info;
        // A light whose group was disabled for a moment keeps its place, but needs the new record.
        if (_curLights.TryGetValue(id, out ActiveLight? entry)) entry.info = info;
    }

    /// <summary>Also a light that was destroyed just now.</summary>
    public bool Remove(Light? light) => light is not null && _allLights.Remove(light.instanceId);
    /// <summary>
    /// Stays true while a light is fading out.
    /// </summary>
    public bool IsActived(Light? light) => light != null && _curLights.ContainsKey(light.instanceId);

    /// <summary>
    /// The list is a copy, but its entries are the live pooled ones. They change with each Tick and
    /// are emptied when their light leaves, so they should not be kept.
    /// </summary>
    public List<ActiveLight> GetCurrentLights(List<ActiveLight>? buffer)
    {
        buffer ??= [];
        buffer.Clear();
        buffer.AddRange(_curLights.Values);
        return buffer;
    }

    /// <summary>Once a frame.</summary>
    public void Tick(float dt)
    {
        // Comes first, so that a light seen in the last Tick carries exactly _frame - 1 when it is
        // collected.
        _frame++;
        // Slots that PackLights does not fill in this frame thereby stay black.
        ResetShaderUniforms();
        CollectLights();
        FadeOutLights();
        FadeInLights();
        PackLights(dt);
        CommitShaderUniforms();
    }

    /// <summary>The records belong to the groups and are not freed here.</summary>
    public void Clear()
    {
        _cameraRef = null;
        _allLights.Clear();
        _candidates.Clear();
        _best.Clear();
        foreach (ActiveLight light in _curLights.Values) Free(light);
        _curLights.Clear();
        _removeList.Clear();
    }

    public void OnDisable()
    {
        // Global shader values outlast the manager's lists, so black has to be committed or the
        // last lights would go on shining. The count that is sent remains the last packed one.
        ResetShaderUniforms();
        CommitShaderUniforms();
        Clear();
    }

    void PackLights(float dt)
    {
        // At least one place remains even at a limit of 0, so that a last active light can still
        // be seen fading out.
        int packed = 0, limit = Math.Max(1, s_maxLightCount);
        // After the limit was lowered, those that have to go must not take the places of those that stay.
        bool areTooMany = _curLights.Count > limit;
        foreach ((int id, ActiveLight entry) in _curLights)
        {
            bool isShown = entry.light != null && packed < limit && !(areTooMany && entry.state == ActiveLight.State.FadeOut);
            // Slots are given out in the order of enumeration, so a light may change its slot
            // between frames. It is staged before its fade advances: one that fades in begins at
            // 0, and one that came in lit begins at 1.
            if (isShown) Stage(packed++, entry.light!, EaseFade(entry));
            // Lights that are not shown still advance, or surplus ones would never finish fading
            // and give up their places.
            if (entry.light == null || !UpdateLightRef(entry, dt)) _removeList.Add(id);
        }
        RemoveListed();
        _userLightCount = packed;
    }

    void RemoveListed()
    {
        foreach (int id in _removeList)
        {
            if (_curLights.Remove(id, out ActiveLight? light)) Free(light);
        }
        _removeList.Clear();
    }

    /// <summary>
    /// The pool takes its argument by reference, which a foreach variable does not allow; the
    /// parameter serves as a local copy.
    /// </summary>
    static void Free(ActiveLight? light) => SimplePool<ActiveLight>.sharedInstance.Free(ref light);

    /// <summary>False once the light has faded out.</summary>
    bool UpdateLightRef(ActiveLight entry, float dt)
    {
        switch (entry.state)
        {
            case ActiveLight.State.FadeIn:
                entry.fade += _fadeInSpeed * dt;
                // The bound is 5 * 0.25 + 1 = 2.25. The light is full after 0.2 seconds and keeps
                // this state for 0.25 more, after which the default case holds the fade at 1.
                if (entry.fade > _fadeInSpeed * _fadeTimeOffset + 1) entry.state = ActiveLight.State.None;
                return true;
            case ActiveLight.State.FadeOut:
                entry.fade -= _fadeOutSpeed * dt;
                // From 1 the fade reaches 0 after 0.2 seconds, then runs on to -1.25, so the dark
                // light holds its place for another 0.25 seconds. Nothing turns the state back,
                // even if the light is among the best again meanwhile.
                if (entry.fade > -(_fadeOutSpeed * _fadeTimeOffset)) return true;
                UserLightInfo info = entry.info!;
                // An m_cd of 2 blocks the light for 2000 ms and 0 lets it return at once. A
                // negative one, or a missing group, gives -1, which IsCandidate rejects.
                info.coldDownMS = info.ower != null && info.ower.m_cd >= 0 ? Utils.GetSystemTicksMS() + (int)(info.ower.m_cd * 1000) : -1;
                return false;
            default:
                entry.fade = 1;
                return true;
        }
    }

    static float EaseFade(ActiveLight entry)
    {
        float t = Math.Clamp(entry.fade, 0, 1);
        // Fades follow a smooth curve with a gentle start and end: 0.25 becomes 0.16, and 0.5
        // stays 0.5. The clamp cuts off the waiting time counted beyond 0 and 1.
        return entry.state is ActiveLight.State.FadeIn or ActiveLight.State.FadeOut ? t * t * (3 - 2 * t) : t;
    }

    public void SetupCamera() => _cameraRef = EngineUtils.mainCamera;

    public bool CheckLightInView(Light light, MathLib.GPlane[]? planes) =>
        planes != null && TestSphereWithPlanes(planes, light.transform.position, light.range * 1.25f);

    /// <summary>
    /// Puts the heavier light first, so a result &lt;= 0 means that x may stay ahead of y.
    /// </summary>
    public int Light_Comparison(UserLightInfo x, UserLightInfo y) => y.weight.CompareTo(x.weight);

    public static bool TestSphereWithPlanes(MathLib.GPlane[] planes, in Vector3 center, float radius)
    {
        foreach (ref readonly MathLib.GPlane plane in planes.AsSpan())
        {
            // The sum is the signed distance from the plane if its normal has length 1, with the
            // inside positive. A sphere is dropped only when it lies wholly behind one plane, so
            // one near a corner may pass although it is outside.
            if (plane.a * center.x + plane.b * center.y + plane.c * center.z + plane.d < -radius) return false;
        }
        return true;
    }

    public static void InsertionSort<T>(IList<T> list, Comparison<T> comparison) => ListExtra.InsertionSort(list, comparison);

    void CollectLights()
    {
        _candidates.Clear();
        _best.Clear();
        SetupCamera();
        // Without planes every light that passes IsCandidate is taken, wherever it is.
        MathLib.GPlane[] planes = MathLib.GetCameraFrustumPlanes(out bool hasPlanes, _cameraRef);
        foreach ((int id, UserLightInfo info) in _allLights)
        {
            if (info.light == null) _removeList.Add(id);
            else if (IsCandidate(info, info.light) && (!hasPlanes || CheckLightInView(info.light, planes))) AddCandidate(info, info.light);
        }
        foreach (int id in _removeList) _allLights.Remove(id);
        _removeList.Clear();
    }

    /// <summary>Lights that the engine renders itself are no candidates.</summary>
    static bool IsCandidate(UserLightInfo info, Light light) =>
        light.type == LightType.Point && !light.enabled && light.gameObject.activeInHierarchy && light.renderMode == LightRenderMode.ForceVertex
        && light.intensity > 0 && light.range > 0 && LightColors.Luminance(light.color) > 0 && info.coldDownMS >= 0;

    void AddCandidate(UserLightInfo info, Light light)
    {
        (info.isNew, info.seenFrame) = (info.seenFrame != _frame - 1, _frame);
        // Seen last in frame 7 and now in frame 9, a light is new again. Its age restarts before
        // the weight is worked out, so it returns at full importance.
        if (info.isNew) info.ResetTimer();
        info.weight = CalcSortValue(info, light);
        _candidates.Add(info);
        // The list stays as short as the number of places; it is kept in order.
        if (_best.Count >= s_maxLightCount && (s_maxLightCount == 0 || Light_Comparison(_best[^1], info) <= 0)) return;
        // _best is full and its last entry is lighter than the new one, so that entry makes room
        // before the new one is sorted in.
        if (_best.Count == s_maxLightCount) _best.RemoveAt(_best.Count - 1);
        _best.Add(info);
        InsertionSort(_best, _lightComparison ??= Light_Comparison);
    }

    /// <summary>The light's bounce intensity is its rank, and comes before its brightness: the lower the better.</summary>
    static float CalcSortValue(UserLightInfo info, Light light)
    {
        // With a period of 10, a factor of 25 and 4 seconds in view, this gives 1 / (25 / 10 * 4 +
        // 1), about 0.09. The floor of 0.001 keeps old lights comparable; without a group or a
        // period a light does not age.
        float life = info.ower != null && info.ower.m_period > 0 ? MathF.Max(1 / (info.ower.m_lifeAtten / info.ower.m_period * info.liveTime + 1), 0.001f) : 1;
        // Both parts are added, so brightness can outweigh rank: 60 at a bounce intensity of 1
        // makes 110 and beats 5 at 0, which makes 105.
        return Math.Clamp(life * LightColors.Luminance(light.color) * light.intensity, 0, 100) + 100 / (MathF.Max(light.bounceIntensity, 0) + 1);
    }

    void FadeOutLights()
    {
        // A light that left the view or was switched off goes at once, without a fade. Only one
        // that is still a candidate but was outranked fades out.
        foreach ((int id, ActiveLight entry) in _curLights)
        {
            // The record of a removed light may be reused for another one.
            if (entry.light == null || entry.info!.seenFrame != _frame || !ReferenceEquals(entry.info.light, entry.light)) _removeList.Add(id);
            else if (!IsAmongBest(entry.light)) entry.state = ActiveLight.State.FadeOut;
        }
        RemoveListed();
    }

    bool IsAmongBest(Light light)
    {
        foreach (UserLightInfo info in _best)
        {
            if (ReferenceEquals(info.light, light)) return true;
        }
        return false;
    }

    void FadeInLights()
    {
        // Each pass adds one light, which the next search skips, so the loop ends when the places
        // or the waiting lights run out. Lights fading out count as well, which delays their
        // successors.
        while (_curLights.Count < s_maxLightCount && FindBestWaiting() is { } info)
        {
            int id = info.light!.instanceId;
            ActiveLight entry = SimplePool<ActiveLight>.sharedInstance.Allocate();
            (entry.instanceId, entry.light, entry.info) = (id, info.light, info);
            // Lights that come into view start fully lit.
            (entry.state, entry.fade) = info.isNew ? (ActiveLight.State.New, 1) : (ActiveLight.State.FadeIn, 0);
            _curLights.Add(id, entry);
        }
    }

    UserLightInfo? FindBestWaiting()
    {
        int now = Utils.GetSystemTicksMS();
        UserLightInfo? best = null;
        foreach (UserLightInfo info in _candidates)
        {
            // Passes over lights that are still cooling down, are no heavier than the best so far,
            // or are active already. On equal weights the earlier candidate wins.
            if (now < info.coldDownMS || best != null && Light_Comparison(best, info) <= 0 || _curLights.ContainsKey(info.light!.instanceId)) continue;
            best = info;
        }
        return best;
    }

    public static float LightAtten(Light light) => LightColors.QuadraticFactor(LightAttenFactor, light.range);
    public static float LightDistanceAtten(Light light, float distanceSq) => 1 / (LightAtten(light) * distanceSq + 1);

    public static void CheckInitPropertyToIDs()
    {
        // Only the first id is tested, so all of them must be set in the same call.
        if (_User_4LightPosX0 != 0) return;
        _User_4LightPosX0 = Shader.PropertyToID("_User_4LightPosX0");
        _User_4LightPosY0 = Shader.PropertyToID("_User_4LightPosY0");
        _User_4LightPosZ0 = Shader.PropertyToID("_User_4LightPosZ0");
        _User_4LightAtten0 = Shader.PropertyToID("_User_4LightAtten0");
        _User_4LightPosX1 = Shader.PropertyToID("_User_4LightPosX1");
        _User_4LightPosY1 = Shader.PropertyToID("_User_4LightPosY1");
        _User_4LightPosZ1 = Shader.PropertyToID("_User_4LightPosZ1");
        _User_4LightAtten1 = Shader.PropertyToID("_User_4LightAtten1");
        _User_LightColor = Shader.PropertyToID("_User_LightColor");
        _User_LightCount = Shader.PropertyToID("_User_LightCount");
    }

    public void CommitShaderUniforms()
    {
        CheckInitPropertyToIDs();
        // The count and the slots are sent together, so that the shaders do not pair a new count
        // with the lights of an earlier frame.
        Shader.SetGlobalInt(_User_LightCount, _userLightCount);
        Shader.SetGlobalVector(_User_4LightPosX0, _user4LightPosX0);
        Shader.SetGlobalVector(_User_4LightPosY0, _user4LightPosY0);
        Shader.SetGlobalVector(_User_4LightPosZ0, _user4LightPosZ0);
        Shader.SetGlobalVector(_User_4LightAtten0, _user4LightAtten0);
        Shader.SetGlobalVector(_User_4LightPosX1, _user4LightPosX1);
        Shader.SetGlobalVector(_User_4LightPosY1, _user4LightPosY1);
        Shader.SetGlobalVector(_User_4LightPosZ1, _user4LightPosZ1);
        Shader.SetGlobalVector(_User_4LightAtten1, _user4LightAtten1);
        Shader.SetGlobalVectorArray(_User_LightColor, _userLightColor);
    }

    /// <summary>Sets all lights to black. Their count stays as it is.</summary>
    public void ResetShaderUniforms()
    {
        _user4LightPosX0 = _user4LightPosY0 = _user4LightPosZ0 = _user4LightPosX1 = _user4LightPosY1 = _user4LightPosZ1 = default;
        // The attenuation is set to 1 rather than 0; the cleared colours are what makes the slots
        // dark.
        _user4LightAtten0 = _user4LightAtten1 = new Vector4(1, 1, 1, 1);
        Array.Clear(_userLightColor);
    }

    void Stage(int slot, Light light, float fade)
    {
        Vector3 place = light.transform.position;
        float atten = LightAtten(light);
        int part = slot % 4;
        // The shaders get one vector for each axis and group of four: slot 5 has part 1 and fills
        // the second component of the vectors ending in 1.
        if (slot < 4) (_user4LightPosX0[part], _user4LightPosY0[part], _user4LightPosZ0[part], _user4LightAtten0[part]) = (place.x, place.y, place.z, atten);
        else (_user4LightPosX1[part], _user4LightPosY1[part], _user4LightPosZ1[part], _user4LightAtten1[part]) = (place.x, place.y, place.z, atten);
        // Scaling the intensity dims the light without changing its place or reach.
        float intensity = light.intensity * fade;
        Color color = LightColors.Scale(light.color, intensity, intensity);
        _userLightColor[slot] = new Vector4(color.r, color.g, color.b, color.a);
    }
}
