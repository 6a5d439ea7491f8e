/*
 * Holds the emission rates and an array of bursts, which callers change one by one or as a whole.
 * A slot must exist before SetBurst can fill it, so set burstCount or call SetBursts first.
 */
namespace Engine;

/// <summary>How many particles come, and when.</summary>
public sealed class ParticleEmission
{
    public bool enabled = true;
    public ParticleCurve rateOverTime = 10;
    public ParticleCurve rateOverDistance;

    public float rateOverTimeMultiplier { get => rateOverTime.multiplier; set => rateOverTime.multiplier = value; }
    public float rateOverDistanceMultiplier { get => rateOverDistance.multiplier; set => rateOverDistance.multiplier = value; }

    [Stored] ParticleBurst[] _bursts = [];

    public int burstCount
    {
        get => _bursts.Length;
        // Growing keeps the old bursts and adds default ones at the end, shrinking cuts the end
        // off, and a negative count throws.
        set => System.Array.Resize(ref _bursts, value);
    }

    /// <summary>
    /// A view of the present array, not a copy: once the length changes, a span taken earlier still
    /// shows the old array.
    /// </summary>
    internal System.ReadOnlySpan<ParticleBurst> Bursts => _bursts;

    public ParticleBurst GetBurst(int index) => _bursts[index];
    public void SetBurst(int index, ParticleBurst burst) => _bursts[index] = burst;

    /// <summary>Keeps a copy.</summary>
    public void SetBursts(System.ReadOnlySpan<ParticleBurst> bursts)
    {
        if (_bursts.Length != bursts.Length) _bursts = new ParticleBurst[bursts.Length];
        bursts.CopyTo(_bursts);
    }
}
