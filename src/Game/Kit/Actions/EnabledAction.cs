using Engine;
using Morvek.Base;

namespace GOActions;

/// <summary>Does something each time its object appears.</summary>
public abstract class EnabledAction : Behaviour
{
    /// <summary>How often it does so; below 0 without end.</summary>
    [Stored] int m_repeatTimes = -1;
    [Stored] bool m_enableInEditor;
    int m_curRepeatTimes;

    /// <summary>What a listener throws is logged.</summary>
    protected abstract void Run();

    void Awake() => m_curRepeatTimes = m_repeatTimes;

    void OnEnable()
    {
        if (!m_enableInEditor && !Application.isPlaying || m_curRepeatTimes == 0) return;
        if (m_curRepeatTimes > 0) m_curRepeatTimes--;
        Utils.PCall(Run);
    }
}
