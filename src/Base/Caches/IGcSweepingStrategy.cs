namespace Morvek.Base;

/// <summary>Says when a cache may look for entries to drop.</summary>
public interface IGcSweepingStrategy
{
    bool Sweepable();

    /// <summary>A step happens now; the wait for the next one begins.</summary>
    void MarkSweepStep();
}
