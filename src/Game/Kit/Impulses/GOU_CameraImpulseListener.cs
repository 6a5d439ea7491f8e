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
        // Without a camera for a while the own object stays where it is, too.
        if (targets.Count > 0 || m_listener != null && m_listener.m_targets != null) listener.m_targets = targets;
    }

    protected override bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation)
    {
        (position, rotation) = m_listener != null ? (m_listener.curPositionResult, m_listener.curRotation) : default;
        // One that is switched off would hold the camera where it is.
        return m_listener != null && m_listener.isActiveAndEnabled && m_listener.isPlaying;
    }
}
