using System;

namespace Morvek.Base;

/// <summary>How a pool drops spares that nobody uses.</summary>
public struct SimplePoolSettings(float sweepInterval, float trimPercent, int minPoolSize)
{
    /// <summary>Copied by every pool when it is made.</summary>
    public static SimplePoolSettings Default = new(60, 0.1f, 10);

    /// <summary>Seconds between two trims.</summary>
    public float sweepInterval = sweepInterval;
    public float trimPercent = trimPercent;
    /// <summary>A pool trims only while it holds more spares than this.</summary>
    public int minPoolSize = minPoolSize;

    /// <summary>How many spares to drop: a share of them, at least one, but none that was needed since the last trim.</summary>
    /// <param name="spares">Spares there are.</param>
    /// <param name="untouched">The fewest spares there were at any moment since the last trim.</param>
    internal readonly int CountToTrim(int spares, int untouched)
    {
        if (spares <= minPoolSize) return 0;
        int share = Math.Max((int)MathF.Round(trimPercent * spares), 1);
        return Math.Clamp(untouched, 0, Math.Min(share, spares));
    }
}
