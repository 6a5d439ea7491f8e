/*
 * Lets a shake signal be kept as a data asset and sampled by time.
 */
using Engine;

namespace Morvek.Modules.MotionImpulse;

public abstract class SignalSourceAsset : DataAsset, ISignalSource6D
{
    public abstract float SignalDuration { get; }
    public abstract void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot);
}
