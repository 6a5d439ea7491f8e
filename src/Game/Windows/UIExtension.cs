using System;
using Engine;
using GOActions;
using Morvek.Base;

namespace Game.UI.AOT;

/// <summary>Gives buttons and toggles their actions and a sound, and toggles their labels.</summary>
public static class UIExtension
{
    const string LabelOn = "LabelOn", LabelOff = "LabelOff", UsualSound = "click_select";

    public static void ExportAPIs(Dataset? exports)
    {
        exports?.Set<Action<Button, Action?>>(nameof(UI.UIExtension.API_OnClickSet), OnClickSet);
        exports?.Set<Action<Toggle, Action<bool>?, string?>>(nameof(UI.UIExtension.API_OnValueChangeSet), OnValueChangeSet);
    }

    /// <summary>Takes the place of what the button did before.</summary>
    public static void OnClickSet(Button button, Action? onClick)
    {
        button.onClick.RemoveAllListeners();
        if (onClick == null) return;
        GOA_PlaySFX sound = FindSound(button);
        button.onClick.AddListener(() =>
        {
            sound.Play();
            onClick();
        });
    }

    /// <param name="des">The text of both labels; an empty one leaves them as they are.</param>
    public static void OnValueChangeSet(Toggle toggle, Action<bool>? onClick, string? des)
    {
        Transform? on = toggle.transform.Find(LabelOn), off = toggle.transform.Find(LabelOff);
        GOA_PlaySFX sound = FindSound(toggle);
        toggle.onValueChanged.RemoveAllListeners();
        toggle.onValueChanged.AddListener(isOn =>
        {
            // Of a group only the one that was chosen is heard.
            if (isOn || toggle.group == null) sound.Play();
            onClick?.Invoke(isOn);
            ShowLabel(isOn);
        });
        ShowLabel(toggle.isOn);
        if (string.IsNullOrEmpty(des)) return;
        if (on != null && on.GetComponent<Text>() is { } shown) shown.text = des;
        if (off != null && off.GetComponent<Text>() is { } hidden) hidden.text = des;

        void ShowLabel(bool isOn)
        {
            if (on != null) on.gameObject.SetActive(isOn);
            if (off != null) off.gameObject.SetActive(!isOn);
        }
    }

    static GOA_PlaySFX FindSound(Component control)
    {
        if (!control.TryGetComponent(out GOA_PlaySFX? sound))
        {
            sound = control.gameObject.AddComponent<GOA_PlaySFX>();
            sound.playAutomatically = false;
        }
        if (sound.soundName.Length == 0) sound.soundName = UsualSound;
        return sound;
    }
}
