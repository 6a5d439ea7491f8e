using Engine;
using Launcher;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>The line of text below the picture, which scripts fill. Its template is in the default bundles.</summary>
public static class Titles
{
    static Text? s_text;

    internal static void Build(Transform parent)
    {
        (DefaultResources.AssetObjectRef? asset, EngineObject? template) = DefaultResources.sharedInstance!.Load("UI/Hint.prefab", typeof(GameObject));
        if (template is not GameObject hint) return;
        GameObject titles = EngineObject.Instantiate(hint);
        titles.transform.SetParent(parent, false);
        asset!.AttachToObject(titles);
        s_text = titles.GetComponentInChildren<Text>();
    }

    public static void Show(string english, string chinese)
    {
        if (s_text != null) s_text.text = Locale.curLanguage == Language.en ? english : chinese;
    }
}
