using System.Collections.Generic;
using Engine;
using Launcher;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The loading screen, which hides the game until there is something to see.</summary>
static class Curtain
{
    /// <summary>The first picture is drawn behind it.</summary>
    internal static void Raise() => Root.coro?.RunCoroutine(RaiseWhenDrawn(), RoutineSegment.Update);

    static IEnumerator<float> RaiseWhenDrawn()
    {
        yield return 0;
        yield return 0;
        SimpleProgressUIBaseAPI.Close();
        GameObject? marker = GameObject.Find("ApplicationStartupMarker");
        if (marker != null) EngineObject.Destroy(marker);
    }
}
