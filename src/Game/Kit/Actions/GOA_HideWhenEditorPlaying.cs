using Engine;

namespace GOActions;

/// <summary>Marks and hides an object that only helps while a scene is built.</summary>
public sealed class GOA_HideWhenEditorPlaying : Behaviour
{
    void Awake() => tag = "EditorOnly";

    void Start()
    {
        if (Application.isEditor && Application.isPlaying) gameObject.SetActive(false);
    }
}
