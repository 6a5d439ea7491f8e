using System;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>What the launcher asks the game to do, once the game has filled the slots.</summary>
public static class Glue
{
    public static Action<string, bool>? _PostSound;
    public static Action? _ClearBundleCachedFiles;
    public static Action<Transform, Action<Transform>>? _GetInstanceComponent;

    static Glue() => ULogFile.Shared.instance.Log("Launcher.Glue");

    public static void PostSound(string name, bool vital) => _PostSound?.Invoke(name, vital);
    public static void ClearBundleCachedFiles() => _ClearBundleCachedFiles?.Invoke();

    public static object? GetInstanceComponent(Transform transform, Action<Transform> action)
    {
        _GetInstanceComponent?.Invoke(transform, action);
        return null;
    }
}
