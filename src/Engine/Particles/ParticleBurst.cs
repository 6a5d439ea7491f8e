namespace Engine;

/// <summary>Particles that come all at once.</summary>
public struct ParticleBurst(float time, ParticleCurve count)
{
    /// <summary>Seconds after the start of each round.</summary>
    public float time = time;
    public ParticleCurve count = count;
    /// <summary>0 repeats without end.</summary>
    public int cycleCount = 1;
    public float repeatInterval = 0.01f;
    public float probability = 1;

    /// <summary>The two constants of <see cref="count"/>.</summary>
    public short minCount { readonly get => (short)count.constantMin; set => count.constantMin = value; }
    public short maxCount { readonly get => (short)count.constantMax; set => count.constantMax = value; }
}
