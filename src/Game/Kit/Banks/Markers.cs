using System.Collections.Generic;
using Engine;

// Hold data for others, or say what an object is for.
namespace ZUVovadar
{
    /// <summary>Leads to a component elsewhere.</summary>
    public sealed class GOU_ComponentShortcut : Behaviour
    {
        public Component? m_component;
        public bool m_editable = true;
    }

    public sealed class GOU_AssetReferencePathList : Behaviour
    {
        public string m_tag = "";
        public List<AssetReferencePath>? m_pathList;
    }
}

namespace GOActions
{
    /// <summary>Helps while a scene is built, and is not there in the game.</summary>
    public sealed class GOA_HideWhenEditorPlaying : Behaviour
    {
        void Awake() => tag = "EditorOnly";

        void Start()
        {
            if (Application.isEditor && Application.isPlaying) gameObject.SetActive(false);
        }
    }
}
