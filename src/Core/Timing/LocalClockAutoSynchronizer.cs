using Engine;
using Morvek.Core;

namespace Morvek.Game;

/// <summary>Lets one clock run as fast as another one.</summary>
public sealed class LocalClockAutoSynchronizer : Behaviour, ISpawnable
{
    LocalClock? m_source;
    LocalClock? m_target;
    bool m_fixedUpdateSync;

    /// <param name="fixedSync">Follows in the physics step in place of the frame.</param>
    public void Bind(LocalClock? source, LocalClock? target, bool fixedSync)
    {
        (m_source, m_target, m_fixedUpdateSync) = (source, target, fixedSync);
        if (_Update()) enabled = true;
    }

    public void Reset() => (m_source, m_target) = (null, null);

    public void OnDespawned() => Reset();

    void Update()
    {
        if (!m_fixedUpdateSync) _Update();
    }

    void FixedUpdate()
    {
        if (m_fixedUpdateSync) _Update();
    }

    bool _Update()
    {
        if (m_source != null && m_target != null && m_source != m_target)
        {
            m_target.localTimeScale = m_source.timeScale;
            return true;
        }
        Reset();
        enabled = false;
        return false;
    }
}
