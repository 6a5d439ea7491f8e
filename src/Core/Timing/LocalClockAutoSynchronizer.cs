using Engine;
using Morvek.Core;

namespace Morvek.Game;

/// <summary>Lets one clock run as fast as another one.</summary>
public sealed class LocalClockAutoSynchronizer : Behaviour, ISpawnable
{
    LocalClock? _source;
    LocalClock? _target;
    bool _fixedUpdateSync;

    /// <param name="fixedSync">Follows in the physics step in place of the frame.</param>
    public void Bind(LocalClock? source, LocalClock? target, bool fixedSync)
    {
        (_source, _target, _fixedUpdateSync) = (source, target, fixedSync);
        if (Synchronize()) enabled = true;
    }

    public void Reset() => (_source, _target) = (null, null);

    public void OnDespawned() => Reset();

    void Update()
    {
        if (!_fixedUpdateSync) Synchronize();
    }

    void FixedUpdate()
    {
        if (_fixedUpdateSync) Synchronize();
    }

    bool Synchronize()
    {
        if (_source != null && _target != null && _source != _target)
        {
            // What is above the target scales it once more. In a pause both stand still, at any scale.
            float above = _target.parent is { } parent && parent != null ? parent.timeScale : Time.timeScale;
            if (above != 0) _target.localTimeScale = _source.timeScale / above;
            return true;
        }
        Reset();
        enabled = false;
        return false;
    }
}
