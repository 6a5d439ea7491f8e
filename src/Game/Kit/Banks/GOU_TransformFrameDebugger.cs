/*
 * Compares the object's world position with a remembered one in FixedUpdate and again in
 * LateUpdate, and prints a line when they differ. Each of the two remembers its own position, so
 * one move can be printed by both.
 */
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Prints each move of its object, for those who wonder who moves it.</summary>
public sealed class GOU_TransformFrameDebugger : Behaviour
{
    const float LeastMove = 0.00001f;

    Vector3 m_lastFixedPosition, m_lastPosition;

    public static string Vector_ToString(Vector3 v) => string.Create(System.Globalization.CultureInfo.InvariantCulture, $"({v.x:F3}, {v.y:F3}, {v.z:F3})");

    void Start() => m_lastFixedPosition = m_lastPosition = transform.position;
    /// <summary>
    /// Moves made while disabled are not printed.
    /// </summary>
    void OnEnable() => m_lastFixedPosition = m_lastPosition = transform.position;

    void FixedUpdate()
    {
        if (HasMoved(m_lastFixedPosition)) Print(ColorIndex.Yellow, "GOU_TransformFrameDebugger.FixedUpdate[{0}]: '{1}', delta: {2}, {3} -> {4}", Time.fixedDeltaTime, ref m_lastFixedPosition);
    }

    void LateUpdate()
    {
        if (HasMoved(m_lastPosition)) Print(ColorIndex.Cyan, "GOU_TransformFrameDebugger.LateUpdate[{0}]: '{1}', delta: {2}, {3} -> {4}", Time.frameCount, ref m_lastPosition);
    }

    /// <summary>
    /// Both sides are squared, which spares a root. Steps too small to print leave the remembered
    /// position as it is, so they add up until they pass the limit.
    /// </summary>
    bool HasMoved(Vector3 last) => (transform.position - last).sqrMagnitude > LeastMove * LeastMove;

    void Print(ColorIndex color, string format, object step, ref Vector3 last)
    {
        Vector3 position = transform.position;
        using (UDebug.ChangeColor(color))
            UDebug.Print(format, step, EngineUtils.GetHierarchyPath(transform), Vector_ToString(position - last), Vector_ToString(last), Vector_ToString(position));
        last = position;
    }
}
