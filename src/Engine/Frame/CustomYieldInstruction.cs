namespace Engine;

/// <summary>A wait of the program's own making.</summary>
public abstract class CustomYieldInstruction
{
    /// <summary>Asked exactly once per frame, from the frame after the yield on, so that it may do a share of work each time.</summary>
    public abstract bool keepWaiting { get; }
}
