/*
 * Moves and switches the parts of an effect and undoes all of it on despawn. Changes go through
 * Place or Show, which first let Remember note a part's local position and active flag.
 * OnDespawned writes those notes back and clears them, so the next user starts from the same look.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>An effect between two places, such as a beam, which also has up to three looks.</summary>
public sealed class VFXffectStretch : Behaviour, ISpawnable
{
    public Transform[] startTrsList = [], endTrsList = [], stateTrs_0 = [], stateTrs_1 = [], stateTrs_2 = [];
    /// <summary>The parts as they were before the present user changed them.</summary>
    readonly Dictionary<Transform, (Vector3 Place, bool IsShown)> _own = [];

    public void SetStartPos(Vector3 position) => Place(startTrsList, position);
    public void SetEndPos(Vector3 position) => Place(endTrsList, position);

    /// <summary>
    /// A number other than 0, 1 or 2 hides all three looks.
    /// </summary>
    public void SetState(int state)
    {
        Show(stateTrs_0, state == 0);
        Show(stateTrs_1, state == 1);
        Show(stateTrs_2, state == 2);
    }

    public void OnDespawned()
    {
        foreach ((Transform part, (Vector3 place, bool isShown)) in _own)
        {
            if (part == null) continue;
            part.localPosition = place;
            part.gameObject.SetActive(isShown);
        }
        _own.Clear();
    }

    void Place(Transform[] parts, Vector3 position)
    {
        foreach (Transform part in parts)
        {
            if (part == null) continue;
            Remember(part);
            part.position = position;
        }
    }

    void Show(Transform[] parts, bool isShown)
    {
        foreach (Transform part in parts)
        {
            if (part == null) continue;
            Remember(part);
            part.gameObject.SetActive(isShown);
        }
    }

    /// <summary>
    /// TryAdd keeps the first entry, so a part moved twice still returns to where it was before the
    /// first move.
    /// </summary>
    void Remember(Transform part) => _own.TryAdd(part, (part.localPosition, part.gameObject.activeSelf));
}
