using System.Collections.Generic;
using System.Globalization;
using Engine;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>The shapes of shakes in the game's settings, each looked up once.</summary>
public static class ShakeCurve
{
    public const string CfgKey_Prefix = "Camera_Shake_Curve", CfgKey_MaxShakeAmount = "Camera_Shake_MaxAmount", CfgKey_Time = "Camera_Shake_Time";
    public const float DefaultCurveTime = 0.01f;

    /// <summary>No shake.</summary>
    public static readonly AnimationCurve DefaultCurve = AnimationCurve.Linear(0, 0, DefaultCurveTime, 0);

    static readonly Dictionary<int, AnimationCurve> s_cache = [];

    public static float maxShakeAmount => UConfig.sharedInstance?.GetValue(CfgKey_MaxShakeAmount, 1f) ?? 1;
    /// <summary>Seconds that a shake of a camera should take.</summary>
    public static float time => UConfig.sharedInstance?.GetValue(CfgKey_Time, 1f) ?? 1;

    /// <param name="time">That of the curve's last key.</param>
    public static AnimationCurve Get(int id, out float time)
    {
        if (!s_cache.TryGetValue(id, out AnimationCurve? curve))
        {
            curve = UConfig.sharedInstance?.GetValue(CfgKey_Prefix + id.ToString(CultureInfo.InvariantCulture), DefaultCurve) ?? DefaultCurve;
            // The settings may still come.
            if (!ReferenceEquals(curve, DefaultCurve)) s_cache[id] = curve;
        }
        time = curve.length > 0 ? curve[curve.length - 1].time : DefaultCurveTime;
        return curve;
    }
}
