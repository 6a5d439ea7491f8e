using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Hides the game while there is nothing to see: the loading screen at the start, later a dark veil with the name of the next place.</summary>
static class Curtain
{
    static Veil? s_veil;
    /// <summary>True when somebody has lowered the curtain since it was raised last.</summary>
    static bool s_isWanted;
    /// <summary>True when the veil could not be made. It is tried again for the next place, and not in every frame.</summary>
    static bool s_isMissing;

    /// <summary>True when the curtain hides the whole game.</summary>
    internal static bool IsDown => SimpleProgressUIBaseAPI.isOpened || s_veil is { IsClosed: true };

    /// <summary>The title may change while it falls.</summary>
    internal static void Lower(string title)
    {
        s_isWanted = true;
        if (SimpleProgressUIBaseAPI.isOpened) return;
        if (s_veil == null && !s_isMissing)
        {
            s_veil = Veil.Make();
            s_isMissing = s_veil == null;
        }
        s_veil?.Close(title);
    }

    /// <summary>Opens the curtain as soon as the first pictures behind it are drawn.</summary>
    internal static void Raise()
    {
        s_isWanted = s_isMissing = false;
        Root.coro?.RunCoroutine(RaiseWhenDrawn(), RoutineSegment.Update);
    }

    static IEnumerator<float> RaiseWhenDrawn()
    {
        yield return 0;
        yield return 0;
        if (s_isWanted) yield break;
        SimpleProgressUIBaseAPI.Close();
        if (s_veil != null) s_veil.Open();
        GameObject? marker = GameObject.Find("ApplicationStartupMarker");
        if (marker != null) EngineObject.Destroy(marker);
    }
}
