using System;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>The leaf in the corner, which opens the settings. Now and then a breeze moves it.</summary>
sealed class SettingsLeaf : Behaviour
{
    const float SecondsBetweenBreezes = 6, SwingsPerSecond = 1.2f, Swing = 14;

    [NotStored] Transform _leaf = null!;

    internal static void Show(Transform parent)
    {
        if (Templates.Place("UI/SettingsLeaf.prefab", parent) is not { } made) return;
        Transform button = made.transform.Find("Settings")!;
        made.AddComponent<SettingsLeaf>()!._leaf = button.Find("Leaf")!;
        button.GetComponent<Button>()!.OnClickSet(static () => GameWindows.Open<SettingsWindow>());
    }

    void Update()
    {
        float breeze = MathF.Max(0, MathF.Sin(Time.time / SecondsBetweenBreezes * MathF.Tau));
        _leaf.localEulerAngles = new Vector3(0, 0, MathF.Sin(Time.time * SwingsPerSecond * MathF.Tau) * breeze * Swing);
    }
}
