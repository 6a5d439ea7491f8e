using Engine;
using Launcher;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Makes objects after the templates in the default bundles, each of which is a folder in content/Bundles.</summary>
static class Templates
{
    /// <summary>Null when no such template is there, or the bundles did not load.</summary>
    internal static GameObject? Place(string name, Transform parent)
    {
        (DefaultResources.AssetObjectRef? asset, EngineObject? template) = DefaultResources.sharedInstance!.Load(name, typeof(GameObject));
        if (template is not GameObject model)
        {
            ULogFile.Shared.instance.LogError("No default bundle has a template '{0}'.", name);
            return null;
        }
        GameObject made = EngineObject.Instantiate(model);
        made.transform.SetParent(parent, false);
        asset!.AttachToObject(made);
        return made;
    }
}
