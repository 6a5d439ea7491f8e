using Engine;
using static Morvek.Modules.MotionImpulse.MotionImpulseDefinition;

namespace Morvek.Modules.MotionImpulse;

/// <summary>A signal, turned to the direction of one hit and as strong as it.</summary>
public sealed class ImpulseSignal : ISignalSource6D
{
    SignalSourceAsset? _raw;
    float _amplitude, _frequency, _startTimeOffset, _duration;
    RepeatMode _repeatMode;
    Vector3 _velocity;

    /// <summary>Null once its asset has gone.</summary>
    public SignalSourceAsset? Raw => _raw != null ? _raw : null;
    public float SignalDuration => _raw!.SignalDuration;

    /// <param name="raw">What moves.</param>
    /// <param name="velocity">Direction and force of the hit.</param>
    /// <param name="amplitude">Scales the way.</param>
    /// <param name="frequency">Scales the speed.</param>
    /// <param name="repeatMode">For a signal with an end.</param>
    /// <param name="randomize">One without end starts anywhere in it.</param>
    /// <param name="duration">Seconds that the whole impulse takes.</param>
    public void Set(SignalSourceAsset? raw, Vector3 velocity, float amplitude, float frequency, RepeatMode repeatMode, bool randomize, float duration)
    {
        (_raw, _velocity, _amplitude, _frequency, _repeatMode, _duration) = (raw, velocity, amplitude, frequency, repeatMode, duration);
        _startTimeOffset = randomize && raw != null && raw.SignalDuration <= 0 ? Engine.Random.Range(-1000f, 1000f) : 0;
    }

    public void Clear() => _raw = null;

    public void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot)
    {
        (pos, rot) = (Vector3.zero, Quaternion.identity);
        if (_raw == null) return;
        _raw.GetSignal(PlaceInSignal(timeSinceSignalStart), out pos, out rot);
        float gain = _velocity.magnitude * _amplitude;
        // Signals are made for a hit from above.
        pos = Quaternion.FromToRotation(Vector3.down, _velocity) * (pos * gain);
        rot = Quaternion.SlerpUnclamped(Quaternion.identity, rot, gain);
    }

    float PlaceInSignal(float timeSinceStart)
    {
        float time = _startTimeOffset + _frequency * timeSinceStart, length = SignalDuration;
        if (length <= 0) return time;
        if (_repeatMode == RepeatMode.Loop) return time % length;
        // Existing shakes are tuned to this factor, by which a longer impulse plays the signal faster.
        return _duration > Damper.Epsilon ? time * _duration / length : time;
    }
}
