using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>Shakes its object by the impulses that reach it. The object's own movement goes on below.</summary>
public sealed class MotionImpulseListener : Behaviour
{
    Vector3 _impulsePosLastFrame;
    Quaternion _impulseRotLastFrame = Quaternion.identity;

    [MotionImpulseChannelProperty] public int m_ChannelMask = 1;
    public float m_Gain = 1;
    /// <summary>Distances are measured in x and y only.</summary>
    public bool m_Use2DDistance;

    /// <summary>Sets the default values of a new component in the editor.</summary>
    public void Reset() => (m_ChannelMask, m_Gain, m_Use2DDistance) = (1, 1, false);

    /// <summary>Ends all impulses of its channels, for every listener.</summary>
    public void Clear() => MotionImpulseManager.Instance.Clear(m_ChannelMask);

    void Update() => TakeBack();

    // Takes the shake back: a disabled object must not stay displaced.
    void OnDisable() => TakeBack();

    void TakeBack()
    {
        if (_impulsePosLastFrame == Vector3.zero && _impulseRotLastFrame == Quaternion.identity) return;
        transform.position -= _impulsePosLastFrame;
        transform.rotation *= Quaternion.Inverse(_impulseRotLastFrame);
        (_impulsePosLastFrame, _impulseRotLastFrame) = (Vector3.zero, Quaternion.identity);
    }

    void LateUpdate()
    {
        if (!MotionImpulseManager.Instance.GetImpulseAt(transform.position, m_Use2DDistance, m_ChannelMask, out Vector3 pos, out Quaternion rot)) return;
        _impulsePosLastFrame = pos * m_Gain;
        _impulseRotLastFrame = Quaternion.SlerpUnclamped(Quaternion.identity, rot, -m_Gain);
        transform.position += _impulsePosLastFrame;
        transform.rotation *= _impulseRotLastFrame;
    }
}
