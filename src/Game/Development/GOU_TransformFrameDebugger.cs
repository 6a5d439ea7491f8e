/*
 * Compares the object's position with the last one noted, once per fixed step and once per late
 * update, and prints and notes the new position when it differs.
 */
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Prints each move of its object, for those who wonder who moves it.</summary>
public sealed class GOU_TransformFrameDebugger : Behaviour
{
    const float LeastMove = 0.00001f;

    /// <summary>
    /// Each loop has its own last position, so a move printed by one can still be printed by the
    /// other.
    /// </summary>
    Vector3 _lastFixedPosition, _lastPosition;

    public static string Vector_ToString(Vector3 v) => string.Create(System.Globalization.CultureInfo.InvariantCulture, $"({v.x:F3}, {v.y:F3}, {v.z:F3})");

    void Start() => _lastFixedPosition = _lastPosition = transform.position;
    /// <summary>
    /// Starts from the present position, so a move made while disabled isn't printed.
    /// </summary>
    void OnEnable() => _lastFixedPosition = _lastPosition = transform.position;

    void FixedUpdate()
    {
        if (HasMoved(_lastFixedPosition)) Print(ColorIndex.Yellow, nameof(FixedUpdate), Time.fixedDeltaTime, ref _lastFixedPosition);
    }

    void LateUpdate()
    {
        if (HasMoved(_lastPosition)) Print(ColorIndex.Cyan, nameof(LateUpdate), Time.frameCount, ref _lastPosition);
    }

    /// <summary>
    /// Squared lengths avoid a root. The last position changes only on printing, so tiny steps add
    /// up until they count.
    /// </summary>
    bool HasMoved(Vector3 last) => (transform.position - last).sqrMagnitude > LeastMove * LeastMove;

    void Print(ColorIndex color, string when, object step, ref Vector3 last)
    {
        using var scope = UDebug.ChangeColor(color);
        (Vector3 from, Vector3 to) = (last, transform.position);
        UDebug.Print("GOU_TransformFrameDebugger.{0}[{1}]: '{2}', delta: {3}, {4} -> {5}",
            when, step, EngineUtils.GetHierarchyPath(transform), Vector_ToString(to - from), Vector_ToString(from), Vector_ToString(to));
        last = to;
    }
}
