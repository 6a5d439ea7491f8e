using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Lets cameras feel the impulses that its object is given.</summary>
public sealed class GOU_CameraImpulseListener : CameraMover
{
    GOU_MotionImpulseListener? m_listener;

    public GOU_MotionImpulseListener listener =>
        m_listener != null ? m_listener : m_listener = EngineUtils.RequireComponent<GOU_MotionImpulseListener>(gameObject)!;

    protected override void SetTargets(List<Transform> targets)
    {
        if (targets.Count > 0) listener.m_targets = targets;
        else if (m_listener != null) m_listener.m_targets = null;
    }

    protected override bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation)
    {
        (position, rotation) = m_listener != null ? (m_listener.curPositionResult, m_listener.curRotation) : default;
        // One that is switched off would hold the camera where it is.
        return m_listener != null && m_listener.isActiveAndEnabled && m_listener.isPlaying;
    }
}
