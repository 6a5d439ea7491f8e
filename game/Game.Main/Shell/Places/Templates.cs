using Engine;
using Launcher;

namespace PlumeGame;

/// <summary>Makes objects after the templates in the default bundles.</summary>
static class Templates
{
    /// <summary>Null when the bundles did not load.</summary>
    internal static GameObject? Place(string name, Transform parent)
    {
        (DefaultResources.AssetObjectRef? asset, EngineObject? template) = DefaultResources.sharedInstance!.Load(name, typeof(GameObject));
        if (template is not GameObject model) return null;
        GameObject made = EngineObject.Instantiate(model);
        made.transform.SetParent(parent, false);
        asset!.AttachToObject(made);
        return made;
    }
}
