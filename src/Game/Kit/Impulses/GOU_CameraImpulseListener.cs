using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Lets cameras feel the impulses that its object is given.</summary>
public sealed class GOU_CameraImpulseListener : CameraMover
{
    GOU_MotionImpulseListener? _listener;

    public GOU_MotionImpulseListener listener =>
        _listener != null ? _listener : _listener = EngineUtils.RequireComponent<GOU_MotionImpulseListener>(gameObject)!;

    protected override bool IsMoving => listener.isPlaying;

    protected override void SetTargets(List<Transform> targets)
    {
        // An empty list of targets keeps the own object from being moved while there is no camera.
        if (targets.Count > 0 || _listener != null && _listener.m_targets != null) listener.m_targets = targets;
    }

    protected override bool TryGetOffset(int index, out Vector3 position, out Quaternion rotation)
    {
        (position, rotation) = _listener != null ? (_listener.curPositionResult, _listener.curRotation) : default;
        // A listener that is switched off keeps its last offset, with which the camera would stay displaced.
        return _listener != null && _listener.isActiveAndEnabled && _listener.isPlaying;
    }
}
