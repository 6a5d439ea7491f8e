using System;
using System.Linq;
using Engine;
using Morvek.Localization;

namespace quicksdk;

/// <summary>The channel's one screen: a question with up to three answers. A tap beside it gives none.</summary>
static class ChannelSheet
{
    const string Template = "Default/UI/ChannelSheet";
    const int Choices = 3;
    const float ChoiceHeight = 64;

    static GameObject? s_exitSheet;

    /// <summary>Lets the player choose an account. For a new one the name is empty: the service gives it.</summary>
    internal static void AskForAccount(Action<string> chosen, Action cancelled) => AccountService.ListNames(known =>
    {
        string[] names = known.Length > 0 ? known : Application.channel.Accounts;
        string first = names.Length > 0 ? names[^1] : "", second = names.Length > 1 ? names[^2] : "";
        Open(
            Say("Who is playing?", "谁在玩？"), cancelled, (first, () => chosen(first)), (second, () => chosen(second)),
            (Say("Someone new", "新玩家"), () => chosen("")));
    });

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
        // Fewer answers than there is room for stand together, in the middle.
        float shift = -ChoiceHeight / 2 * (Choices - choices.Count(static choice => choice.Label.Length > 0));
        for (int i = 0; i < Choices; i++)
        {
            var button = (RectTransform)panel.Find($"Choice{i}")!;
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
