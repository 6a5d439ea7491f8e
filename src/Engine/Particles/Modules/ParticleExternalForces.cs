/*
 * Keeps force settings and a list of influences that grows on demand; multiplier and
 * multiplierCurve are separate values, and setting one leaves the other alone.
 */
using System.Collections.Generic;

namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleExternalForces
{
    public bool enabled;
    public float multiplier = 1;
    public ParticleCurve multiplierCurve = 1;
    public int influenceFilter;
    public LayerMask influenceMask = -1;

    [Stored] List<ParticleSystemForceField?> _influences = [];

    public int influenceCount => _influences.Count;

    public ParticleSystemForceField? GetInfluence(int index) => _influences[index];

    /// <summary>
    /// Fills any gap with null: on an empty list, index 2 gives null, null, field and a count of 3.
    /// A negative index skips the loop and throws at the assignment.
    /// </summary>
    public void SetInfluence(int index, ParticleSystemForceField? field)
    {
        while (_influences.Count <= index) _influences.Add(null);
        _influences[index] = field;
    }

    public void AddInfluence(ParticleSystemForceField? field) => _influences.Add(field);
    public void RemoveAllInfluences() => _influences.Clear();
}
