using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Programs divide by 0: by the length of a frame in a pause, by the size of a list that is still empty. What comes out spoils all that is computed
/// from it, for good. So a property does not take it, and keeps what it has.
/// </summary>
static class FiniteValue
{
    static readonly HashSet<string> s_told = [];

    /// <summary>The value itself, or the present one where it is endless or no number.</summary>
    internal static float Or(this float value, float present, [CallerMemberName] string property = "") =>
        float.IsFinite(value) ? value : Refuse(value, present, property);

    // 0 times what is endless or no number is no number.
    internal static Vector2 Or(this Vector2 value, Vector2 present, [CallerMemberName] string property = "") =>
        value * 0 == Vector2.zero ? value : Refuse(value, present, property);

    internal static Vector3 Or(this Vector3 value, Vector3 present, [CallerMemberName] string property = "") =>
        value * 0 == Vector3.zero ? value : Refuse(value, present, property);

    internal static Vector4 Or(this Vector4 value, Vector4 present, [CallerMemberName] string property = "") =>
        value * 0 == Vector4.zero ? value : Refuse(value, present, property);

    internal static Quaternion Or(this Quaternion value, Quaternion present, [CallerMemberName] string property = "") =>
        float.IsFinite(Quaternion.Dot(value, value)) ? value : Refuse(value, present, property);

    internal static Color Or(this Color value, Color present, [CallerMemberName] string property = "") => ((Vector4)value).Or(present, property);

    internal static Rect Or(this Rect value, Rect present, [CallerMemberName] string property = "") =>
        value.position * 0 == value.size * 0 ? value : Refuse(value, present, property);

    /// <summary>The same division fails in frame after frame: each property is told once, with the way to it.</summary>
    static T Refuse<T>(T value, T present, string property)
    {
        lock (s_told)
        {
            if (!s_told.Add(property)) return present;
        }
        ConsoleLog.Write(
            LogType.Warning, $"{property} was set to {value}, as a division by 0 gives it; it stays {present}", ConsoleLog.CallerStack(LogType.Error));
        return present;
    }
}
