using Engine;
using Morvek.Core;

namespace Morvek.Game;

/// <summary>Lets one clock run as fast as another one.</summary>
public sealed class LocalClockAutoSynchronizer : Behaviour, ISpawnable
{
    LocalClock? _source;
    LocalClock? _target;
    bool _fixedUpdateSync;
    /// <summary>The target's own scale, which it gets back, and the one that it was given last.</summary>
    float _ownScale, _givenScale;

    /// <param name="fixedSync">Follows in the physics step in place of the frame.</param>
    public void Bind(LocalClock? source, LocalClock? target, bool fixedSync)
    {
        Reset();
        (_source, _target, _fixedUpdateSync) = (source, target, fixedSync);
        if (target != null) _ownScale = _givenScale = target.localTimeScale;
        if (Synchronize()) enabled = true;
    }

    public void Reset()
    {
        if (_target != null && _target.localTimeScale == _givenScale) _target.localTimeScale = _ownScale;
        (_source, _target) = (null, null);
    }

    public void OnDespawned() => Reset();

    void OnDestroy() => Reset();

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
            if (above != 0) _target.localTimeScale = _givenScale = _source.timeScale / above;
            return true;
        }
        Reset();
        enabled = false;
        return false;
    }
}
