using System.Collections.Generic;

namespace Engine;

/// <summary>Stands where a document names a component that no loaded module has.</summary>
public sealed class MissingComponent : Component
{
    static readonly HashSet<string> s_logged = [];

    [field: Stored] public string typeName { get; private set; } = "";

    internal static MissingComponent AddTo(GameObject owner, string typeName)
    {
        var missing = (MissingComponent)owner.Append(ComponentType.Of(typeof(MissingComponent)));
        missing.typeName = typeName;
        if (s_logged.Add(typeName)) Debug.LogWarning($"There is no component '{typeName}'; objects that have one, like {owner.name}, go without it");
        return missing;
    }
}
