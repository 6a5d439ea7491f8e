using System;
using System.Linq;

namespace Engine;

/// <summary>Cubic Hermite curve over time. Compared by identity, so that a shared default curve can be recognised.</summary>
public sealed class AnimationCurve
{
    Keyframe[] _keys;

    public AnimationCurve(params ReadOnlySpan<Keyframe> keys) => _keys = Sorted(keys);

    /// <summary>For scripts, which can pass no spans.</summary>
    public AnimationCurve(Keyframe[] keys) => _keys = Sorted(keys);

    /// <summary>A copy of the keys in the order of their times. Keys that are set may come in any order.</summary>
    public Keyframe[] keys
    {
        get => (Keyframe[])_keys.Clone();
        set => _keys = Sorted(value);
    }

    public int length => _keys.Length;
    public Keyframe this[int index] => _keys[index];
    public WrapMode preWrapMode { get; set; }
    public WrapMode postWrapMode { get; set; }

    public static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue)
    {
        float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
        return new(new Keyframe(startTime, startValue, slope, slope), new Keyframe(endTime, endValue, slope, slope));
    }

    internal AnimationCurve Copy() => new(_keys) { preWrapMode = preWrapMode, postWrapMode = postWrapMode };

    static Keyframe[] Sorted(ReadOnlySpan<Keyframe> keys)
    {
        Keyframe[] copy = keys.ToArray();
        for (int i = 1; i < copy.Length; i++)
            if (copy[i].time < copy[i - 1].time) return [.. copy.OrderBy(key => key.time)];
        return copy;
    }

    /// <summary>The value at a time; between keys it may lie beyond both of them. 0 without keys.</summary>
    public float Evaluate(float time)
    {
        Keyframe[] keys = _keys;
        if (keys.Length == 0) return 0;
        time = Wrapped(time, keys[0].time, keys[^1].time);
        if (!(time > keys[0].time)) return keys[0].value;
        if (time >= keys[^1].time) return keys[^1].value;
        int right = FirstAfter(keys, time);
        return Between(keys[right - 1], keys[right], time);
    }

    float Wrapped(float time, float first, float last)
    {
        WrapMode mode = time < first ? preWrapMode : time > last ? postWrapMode : WrapMode.Default;
        float span = last - first;
        if (mode is not (WrapMode.Loop or WrapMode.PingPong) || span <= 0) return time;
        float rounds = (time - first) / span, whole = MathF.Floor(rounds), part = (rounds - whole) * span;
        return mode == WrapMode.PingPong && whole % 2 != 0 ? last - part : first + part;
    }

    static int FirstAfter(Keyframe[] keys, float time)
    {
        int low = 0, high = keys.Length - 1;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (keys[middle].time > time) high = middle;
            else low = middle + 1;
        }
        return low;
    }

    static float Between(in Keyframe a, in Keyframe b, float time)
    {
        // An endless slope marks a step.
        if (!float.IsFinite(a.outTangent) || !float.IsFinite(b.inTangent)) return a.value;
        float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
        return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent
            + (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
    }
}

/// <summary>A point of an <see cref="AnimationCurve"/> with the slopes on both its sides.</summary>
public struct Keyframe(float time, float value, float inTangent = 0, float outTangent = 0)
{
    public float time = time, value = value, inTangent = inTangent, outTangent = outTangent;

    /// <summary>Kept for whoever edits the curve; it does not change the values.</summary>
    public int tangentMode;
}

/// <summary>How a curve or clip goes on outside its keys. Default, Once and ClampForever hold the end value of a curve.</summary>
public enum WrapMode { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 }
