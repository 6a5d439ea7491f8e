namespace Morvek.Base;

/// <summary>How a <see cref="SimplePool{T}"/> drops spares that nobody uses.</summary>
public struct SimplePoolSettings(float sweepInterval, float trimPercent, int minPoolSize)
{
    /// <summary>Copied by every pool when it is made.</summary>
    public static SimplePoolSettings Default = new(60, 0.1f, 10);

    /// <summary>Seconds between two trims.</summary>
    public float sweepInterval = sweepInterval;
    public float trimPercent = trimPercent;
    /// <summary>A pool trims only while it holds more spares than this.</summary>
    public int minPoolSize = minPoolSize;
}
