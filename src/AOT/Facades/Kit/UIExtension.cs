using System;
using Engine;
using Morvek.Base;

namespace Game.UI;

/// <summary>Gives buttons and toggles their actions, with sounds and labels.</summary>
public static class UIExtension
{
    public static Action<Button, Action?>? API_OnClickSet;
    public static Action<Toggle, Action<bool>?, string?>? API_OnValueChangeSet;

    static UIExtension() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        exports.AskFor(typeof(UIExtension), "Game.UI.AOT.UIExtension", AssemblyID.Assembly_Host);
        exports.Take(ref API_OnClickSet);
        exports.Take(ref API_OnValueChangeSet);
    }

    /// <summary>Sets what the button does, and removes what it did before.</summary>
    public static void OnClickSet(this Button button, Action? onClick) => API_OnClickSet?.Invoke(button, onClick);

    /// <param name="des">The label; an empty one stays as it is.</param>
    public static void OnValueChangeSet(this Toggle toggle, Action<bool>? onClick, string? des) => API_OnValueChangeSet?.Invoke(toggle, onClick, des);

    /// <summary>Sets the layer of the object and of all objects below it.</summary>
    public static void SetLayer(this GameObject owner, int layer)
    {
        owner.layer = layer;
        Transform transform = owner.transform;
        for (int i = 0; i < transform.childCount; i++) transform.GetChild(i).gameObject.SetLayer(layer);
    }

    public static void SetActiveEx(this GameObject owner, bool isActive)
    {
        if (owner.activeSelf != isActive) owner.SetActive(isActive);
    }
}
