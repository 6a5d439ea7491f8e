namespace Engine;

/// <summary>Where the engine's time comes from. Any thread may read it.</summary>
public interface IHostClock
{
    /// <summary>Seconds since the clock was made; never runs backwards.</summary>
    double Now { get; }

    /// <summary>Returns when the clock has reached the time, or at once when waiting cannot move it.</summary>
    void WaitUntil(double time);
}
