using static Morvek.Modules.MotionImpulse.MotionImpulseDefinition;

namespace ZUVovadar;

/// <summary>What a hit is like that <see cref="GOU_Shaker"/> answers with a shake.</summary>
public sealed class GOU_ShakeImpulseSource : ImpulseSourceBase
{
    /// <summary>Scenes are stored with this spelling, unlike that of <see cref="GOU_MotionImpulseSource"/>.</summary>
    public RepeatMode m_RepeatMode;
    public GOU_Shaker.TimeEnvelope m_timeEnvelope = GOU_Shaker.TimeEnvelope.Default;
}
