namespace PlumeGame;

/// <summary>Steps the asset system once a frame, and lets it clean up when the frame has time left.</summary>
public static class AssetLoaderUpdater
{
    public static void Update() { }
    public static void LateUpdate() { }
}
