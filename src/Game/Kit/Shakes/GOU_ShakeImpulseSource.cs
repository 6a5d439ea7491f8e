namespace ZUVovadar;

/// <summary>What a hit is like that <see cref="GOU_Shaker"/> answers with a shake.</summary>
public sealed class GOU_ShakeImpulseSource : ImpulseSourceBase
{
    public GOU_Shaker.TimeEnvelope m_timeEnvelope = GOU_Shaker.TimeEnvelope.Default;
}
