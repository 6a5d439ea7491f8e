namespace Morvek.Base;

/// <summary>Decides how many simulation steps a frame makes. While a step runs, its time lies on the group's stack.</summary>
public interface IUpdateRateController
{
    /// <summary>Asked again after every step, until it answers false.</summary>
    bool ShouldUpdate(FixedRateUpdateProxy group);

    float timestep { get; set; }
}
