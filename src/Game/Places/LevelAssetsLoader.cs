using Morvek.Base;

namespace PlumeGame;

/// <summary>Loads what a place needs while its loading screen is up, and holds it until the place is left.</summary>
public sealed class LevelAssetsLoader : BehaviourSingleton<LevelAssetsLoader>
{
    public enum PreloadType { VFX = 0, SFX = 1, Sprite = 2, Prefab = 3, Generic = 4, WwiseBank = 5, VFXPoolSetup = 6 }

    public int totalCount => 0;
    public float progress => 1;
    public bool isLoading => false;

    public bool PushLoadItem(string name, PreloadType type, int instance, Dataset? extra) => false;
    public void BuildLoadingItems_Common() { }
    public void Unload() { }
}
