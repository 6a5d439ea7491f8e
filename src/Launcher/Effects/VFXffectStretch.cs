using Engine;

namespace Morvek.Core;

/// <summary>An effect between two places, such as a beam, which also has up to three looks.</summary>
public sealed class VFXffectStretch : Behaviour
{
    public Transform[] startTrsList = [], endTrsList = [], stateTrs_0 = [], stateTrs_1 = [], stateTrs_2 = [];

    public void SetStartPos(Vector3 position) => Place(startTrsList, position);
    public void SetEndPos(Vector3 position) => Place(endTrsList, position);

    public void SetState(int state)
    {
        Show(stateTrs_0, state == 0);
        Show(stateTrs_1, state == 1);
        Show(stateTrs_2, state == 2);
    }

    static void Place(Transform[] parts, Vector3 position)
    {
        foreach (Transform part in parts)
        {
            if (part != null) part.position = position;
        }
    }

    static void Show(Transform[] parts, bool isShown)
    {
        foreach (Transform part in parts)
        {
            if (part != null) part.gameObject.SetActive(isShown);
        }
    }
}
