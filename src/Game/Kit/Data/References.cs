using System.Collections.Generic;
using Engine;

namespace ZUVovadar;

/// <summary>Refers to a component elsewhere in the scene.</summary>
public sealed class GOU_ComponentShortcut : Behaviour
{
    public Component? m_component;
    public bool m_editable = true;
}

/// <summary>Keeps paths of assets for those who ask for its tag.</summary>
public sealed class GOU_AssetReferencePathList : Behaviour
{
    public string m_tag = "";
    public List<AssetReferencePath>? m_pathList;
}
