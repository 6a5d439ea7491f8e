using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>A movement over time.</summary>
public interface ISignalSource6D
{
    /// <summary>Seconds; 0 or less for one without end.</summary>
    float SignalDuration { get; }
    void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot);
}

public abstract class SignalSourceAsset : DataAsset, ISignalSource6D
{
    public abstract float SignalDuration { get; }
    public abstract void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot);
}
