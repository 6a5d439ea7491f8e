using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Localization;

namespace quicksdk;

/// <summary>The channel's one screen: a question with up to four answers. A tap beside it gives none.</summary>
static class ChannelSheet
{
    const string Template = "Default/UI/ChannelSheet";
    const int Choices = 3;
    const float ChoiceHeight = 64;

    static GameObject? s_exitSheet;

    /// <summary>Lets the player choose an account. For a new one the name is empty: the service gives it.</summary>
    internal static void AskForAccount(Action<string> chosen, Action cancelled) => AccountService.ListNames(known =>
    {
        string[] names = [.. (known.Length > 0 ? known : Application.channel.Accounts).Reverse()];
        Offer(names, 0, chosen, cancelled);
    });

    /// <summary>Two at a time, the newest first; after the last ones they begin anew.</summary>
    static void Offer(string[] names, int from, Action<string> chosen, Action cancelled)
    {
        string first = names.ElementAtOrDefault(from) ?? "", second = names.ElementAtOrDefault(from + 1) ?? "";
        (string, Action) someoneNew = (Say("Someone new", "新玩家"), () => chosen(""));
        (string, Action)[] choices = [(first, () => chosen(first)), (second, () => chosen(second)), someoneNew];
        if (names.Length > 2)
        {
            int next = from + 2 < names.Length ? from + 2 : 0;
            choices = [choices[0], choices[1], (Say("More...", "更多……"), () => Offer(names, next, chosen, cancelled)), someoneNew];
        }
        Open(Say("Who is playing?", "谁在玩？"), cancelled, choices);
    }

    /// <summary>Asks whether to quit. A second request while the question is shown counts as a yes.</summary>
    internal static void AskForExit(Action agreed)
    {
        if (s_exitSheet != null) agreed();
        else s_exitSheet = Open(Say("Leave the game?", "离开游戏？"), static () => { }, (Say("Leave", "离开"), agreed), (Say("Stay", "留下"), static () => { }));
    }

    static GameObject? Open(string title, Action cancelled, params (string Label, Action Act)[] choices)
    {
        if (Resources.Load<GameObject>(Template) is not { } template)
        {
            cancelled();
            return null;
        }
        GameObject sheet = EngineObject.Instantiate(template);
        sheet.name = "[ChannelSheet]";
        EngineObject.DontDestroyOnLoad(sheet);
        Transform panel = sheet.transform.Find("Panel")!;
        panel.Find("Title")!.GetComponent<Text>()!.text = title;
        SheetKeys keys = sheet.AddComponent<SheetKeys>();
        keys.No = Prepare(sheet.transform.Find("Shade")!, cancelled);
        List<RectTransform> buttons = [.. Enumerable.Range(0, Choices).Select(i => (RectTransform)panel.Find($"Choice{i}")!)];
        if (choices.Length > Choices) AddButton((RectTransform)panel, buttons);
        // Fewer answers than there is room for stand together, in the middle.
        float shift = -ChoiceHeight / 2 * (buttons.Count - choices.Count(static choice => choice.Label.Length > 0));
        for (int i = 0; i < buttons.Count; i++)
        {
            RectTransform button = buttons[i];
            bool isWanted = i < choices.Length && choices[i].Label.Length > 0;
            button.gameObject.SetActive(isWanted);
            if (!isWanted)
            {
                shift += ChoiceHeight;
                continue;
            }
            button.anchoredPosition += new Vector2(0, shift);
            button.GetComponentInChildren<Text>()!.text = choices[i].Label;
            Button choice = Prepare(button, choices[i].Act);
            keys.Yes ??= choice;
        }
        return sheet;

        Button Prepare(Transform place, Action act)
        {
            Button button = place.GetComponent<Button>()!;
            button.onClick.AddListener(() =>
            {
                EngineObject.Destroy(sheet);
                act();
            });
            return button;
        }
    }

    /// <summary>On top of the others.</summary>
    static void AddButton(RectTransform panel, List<RectTransform> buttons)
    {
        var button = (RectTransform)EngineObject.Instantiate(buttons[0].gameObject).transform;
        button.SetParent(panel, false);
        button.anchoredPosition = buttons[0].anchoredPosition + new Vector2(0, ChoiceHeight);
        panel.sizeDelta += new Vector2(0, ChoiceHeight);
        buttons.Insert(0, button);
    }

    /// <summary>In the language that the player has chosen for the game, which may be another one than the device's.</summary>
    static string Say(string english, string chinese) => Locale.curLanguage is >= Language.zh and <= Language.zh_Hant ? chinese : english;
}

/// <summary>Return takes the first answer of the sheet, Escape gives none.</summary>
sealed class SheetKeys : Behaviour, IDialog
{
    [NotStored] internal Button? Yes, No;

    public void Accept() => Yes?.onClick.Invoke();
    public void Dismiss() => No?.onClick.Invoke();
}
