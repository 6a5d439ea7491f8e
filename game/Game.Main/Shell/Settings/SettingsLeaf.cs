using System;
using Engine;
using Game.UI;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The leaf in the corner, which opens the settings. Now and then a breeze moves it.</summary>
sealed class SettingsLeaf : Behaviour
{
    const float SecondsBetweenBreezes = 6, SwingsPerSecond = 1.2f, Swing = 14;

    Transform _leaf = null!;

    /// <summary>It stays until it is destroyed.</summary>
    internal static GameObject? Show()
    {
        if (Templates.Place("UI/SettingsLeaf.prefab", Root.root!) is not { } made) return null;
        Transform button = made.transform.Find("Settings")!;
        made.AddComponent<SettingsLeaf>()!._leaf = button.Find("Leaf")!;
        button.GetComponent<Button>()!.OnClickSet(static () => GameWindows.Open<SettingsWindow>());
        return made;
    }

    void Update()
    {
        float breeze = MathF.Max(0, MathF.Sin(Time.time / SecondsBetweenBreezes * MathF.Tau));
        _leaf.localEulerAngles = new Vector3(0, 0, MathF.Sin(Time.time * SwingsPerSecond * MathF.Tau) * breeze * Swing);
    }
}
