using Engine;

namespace Morvek.Base;

/// <summary>Takes the hierarchy below the root apart when the program quits, after everything else has heard of it.</summary>
[ExecutionOrder(-1000000), QuitOrder(int.MaxValue)]
sealed class RootGuard : Behaviour
{
    /// <summary>For whoever looks at the root in a debugger.</summary>
    bool _isEditorMode;

    void Awake() => _isEditorMode = Application.isEditor && !Application.isPlaying;

    void OnApplicationQuit()
    {
        using var below = GlobalBuffer<Transform>.Get();
        gameObject.GetComponentsInChildren(false, below);
        foreach (Transform part in below)
        {
            part.SetParent(null, part is not RectTransform);
            part.gameObject.tag = Application.isPlaying ? "Untagged" : "EditorOnly";
            part.gameObject.hideFlags = HideFlags.None;
        }
    }

    void OnDestroy() => Root._hasInitialized = false;
}
