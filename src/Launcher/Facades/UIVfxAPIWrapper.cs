using System;
using Engine;

namespace PlumeGame.Plugins;

/// <summary>Two effects of the user interface that the game fills in.</summary>
public static class UIVfxAPIWrapper
{
    public static Action<GameObject, bool>? s_playGlitchFlickerVfx;
    public static Action<GameObject>? s_stopVfx;

    public static void PlayGlitchFlicker(GameObject go, bool foreward) => s_playGlitchFlickerVfx?.Invoke(go, foreward);
    public static void StopVfx(GameObject go) => s_stopVfx?.Invoke(go);
}
