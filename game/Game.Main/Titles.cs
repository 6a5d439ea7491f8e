using Engine;
using Launcher;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>The line of text below the picture. Its template is in the default bundles.</summary>
static class Titles
{
    internal static void Build(Transform parent)
    {
        (DefaultResources.AssetObjectRef? asset, EngineObject? template) = DefaultResources.sharedInstance!.Load("UI/Hint.prefab", typeof(GameObject));
        if (template is not GameObject hint) return;
        GameObject titles = EngineObject.Instantiate(hint);
        titles.transform.SetParent(parent, false);
        asset!.AttachToObject(titles);
        titles.GetComponentInChildren<Text>()!.text = Locale.curLanguage == Language.en ? "Walk with the arrow keys or W A S D" : "用方向键或 W A S D 在林间空地漫步";
    }
}
