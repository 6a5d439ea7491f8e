using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Hides the game while there is nothing to see: the loading screen at the start, later a dark veil with the name of the next place.</summary>
static class Curtain
{
    static Veil? s_veil;

    /// <summary>Nothing of the game can be seen.</summary>
    internal static bool IsDown => SimpleProgressUIBaseAPI.isOpened || s_veil is { IsClosed: true };

    internal static void Lower(string title)
    {
        if (IsDown) return;
        if (s_veil == null) s_veil = Veil.Make();
        s_veil?.Close(title);
    }

    /// <summary>The first picture is drawn behind it.</summary>
    internal static void Raise() => Root.coro?.RunCoroutine(RaiseWhenDrawn(), RoutineSegment.Update);

    static IEnumerator<float> RaiseWhenDrawn()
    {
        yield return 0;
        yield return 0;
        SimpleProgressUIBaseAPI.Close();
        if (s_veil != null) s_veil.Open();
        GameObject? marker = GameObject.Find("ApplicationStartupMarker");
        if (marker != null) EngineObject.Destroy(marker);
    }
}
