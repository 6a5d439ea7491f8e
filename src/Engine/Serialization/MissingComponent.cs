using System.Collections.Generic;

namespace Engine;

/// <summary>Stands where a document names a component that no loaded module has, or that the document may not have.</summary>
public sealed class MissingComponent : Component
{
    static readonly HashSet<string> s_logged = [];

    [field: Stored] public string typeName { get; private set; } = "";

    internal static MissingComponent AddTo(GameObject owner, string typeName, string source)
    {
        var missing = (MissingComponent)owner.Append(ComponentType.Of(typeof(MissingComponent)));
        missing.typeName = typeName;
        if (!s_logged.Add(typeName)) return missing;
        Debug.LogWarning(TypeNames.Find(typeName) is { } known && InstalledOnlyAttribute.Marks(known)
            ? $"{source} names the component '{typeName}', which only objects that are installed with the program can have; {owner.name} goes without it"
            : $"There is no component '{typeName}'; objects that have one, like {owner.name}, go without it");
        return missing;
    }
}
