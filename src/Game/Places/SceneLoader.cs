using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>Opens the places of the game, and lets go of what a place needed when it ends.</summary>
public static partial class SceneLoader
{
    public static void ExportAPIs(Dataset? exports) { }

    /// <summary>Once, at the start: from then on it hears of every scene.</summary>
    public static void Setup() { }

    public static object assetOwner => nameof(SceneLoader);

    /// <summary>Whether the memory of places is written down.</summary>
    public static bool memoryTracingEnabled { get; set; } = true;

    public static string GetLevelFullPath(string levelName) => "";
    public static bool LevelExists(string levelName) => true;

    /// <param name="assets">The record that holds the place's bundle. It is the loader's from now on, and goes with the place.</param>
    public static void LoadScene(string name, HandleRef<AssetObject> assets) { }
    public static AsyncOperation? LoadSceneAsync(string name, HandleRef<AssetObject> assets) => null;
    public static void CloseScene() { }
    public static GameObject? GetSceneRoot(string name) => null;
    public static void SetupShadowRenderer() { }
}
