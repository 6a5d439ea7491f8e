using System.Collections.Generic;
using System.Linq;
using Engine;
using Game.UI;
using Morvek.Base;
using Morvek.Core;
using Verdict = PlumeGame.TextQuestion.Verdict;

namespace PlumeGame;

/// <summary>The paper on which the player writes a wish. It stays until the wish hangs on its lantern, or the player gives up.</summary>
sealed class WishWindow : Dialog
{
    /// <summary>The game server refuses longer ones.</summary>
    const int LongestWish = 60;
    const float AnswerSec = 5;

    static readonly Color s_someRoom = new(1, 0.96f, 0.86f, 0.6f), s_noRoom = new(1, 0.66f, 0.36f, 1);

    InputField _wish = null!;
    Text _length = null!;
    int _lantern;
    /// <summary>Whose words are on the paper, as a key of <see cref="GameSetting"/>.</summary>
    string _writer = "";
    /// <summary>What is on its way to the server, and for which lantern.</summary>
    (int Lantern, string Text)? _sent;

    void Awake()
    {
        _wish = transform.Find("Panel/Paper")!.GetComponent<InputField>()!;
        (_wish.textComponent, _wish.characterLimit) = (_wish.transform.Find("Text")!.GetComponent<Text>(), LongestWish);
        _wish.textComponent!.supportRichText = false;
        _length = transform.Find("Panel/Length")!.GetComponent<Text>()!;
        _wish.onValueChanged.AddListener(typed =>
        {
            KeepReadable(typed);
            ShowLength();
        });
        ShowLength();
        _wish.onSubmit.AddListener(_ => Accept());
        _wish.onCancel.AddListener(Dismiss);
        transform.Find("Shade")!.GetComponent<Button>()!.OnClickSet(Dismiss);
        transform.Find("Panel/No")!.GetComponent<Button>()!.OnClickSet(ThrowAway);
        transform.Find("Panel/Yes")!.GetComponent<Button>()!.OnClickSet(Accept);
    }

    /// <summary>Gets the number of the lantern. What was begun for the last one is still there, but not for another, nor for another player.</summary>
    public override void SetProperties(object? properties)
    {
        if (properties is not int lantern || (lantern, GameSetting.PlayerKey) == (_lantern, _writer)) return;
        (_lantern, _writer) = (lantern, GameSetting.PlayerKey);
        if (_wish is not null) _wish.text = "";
    }

    void OnEnable()
    {
        Say("Panel/Title", Words.Choose("What do you wish for?", "你有什么心愿？"));
        Say("Panel/Yes/Label", Words.Choose("Hang it up", "挂上灯笼"));
        Say("Panel/No/Label", Words.Choose("Not now", "下次吧"));
        _wish.ActivateInputField();
    }

    /// <summary>A tap beside the paper may be a slip: the wish is still there when the player comes back to the lantern.</summary>
    public override void Dismiss() => GameWindows.Close<WishWindow>();

    void ThrowAway()
    {
        _wish.text = "";
        Dismiss();
    }

    public override void Accept()
    {
        string wish = _wish.text.Trim();
        if (wish.Length == 0) _wish.ActivateInputField();
        if (wish.Length == 0 || _sent == (_lantern, wish)) return;
        // A second click may come before the first step.
        _sent = (_lantern, wish);
        Root.coro!.RunCoroutine(HangUp(_lantern, wish), RoutineSegment.Update);
    }

    IEnumerator<float> HangUp(int lantern, string wish)
    {
        int waiting = CommonUtilsAPI.StartWaiting(0);
        try
        {
            using var question = new TextQuestion(wish);
            while (question.Answer == Verdict.None) yield return 0;
            bool isHanging = false;
            if (question.Answer == Verdict.Passes)
            {
                GetComponent<LuaBehaviour>()!.Call("Send", lantern, wish);
                for (float end = Time.realtimeSinceStartup + AnswerSec; !isHanging && Time.realtimeSinceStartup < end;)
                {
                    yield return 0;
                    isHanging = Wishes.Find(lantern)?.Text == wish;
                }
            }
            // The player may write the next one already.
            bool isOnPaper = _lantern == lantern && _wish.text.Trim() == wish;
            if (isHanging && isOnPaper) ThrowAway();
            else if (isOpen && isOnPaper) _wish.ActivateInputField();
            if (isHanging) yield break;
            CommonUtils.ShowTips(question.Answer == Verdict.Refused
                ? Words.Choose("Please find other words.", "请换一种说法。")
                : Words.Choose("The wind took it away. Please try again.", "心愿被风吹走了，请再试一次。"));
        }
        finally
        {
            if (_sent == (lantern, wish)) _sent = null;
            CommonUtilsAPI.StopWaiting(waiting);
        }
    }

    /// <summary>What the font lacks, such as some emoji, nobody could read on the lantern.</summary>
    void KeepReadable(string typed)
    {
        if (_wish.textComponent!.font is not { } font) return;
        _wish.text = string.Concat(typed.EnumerateRunes().Where(letter => letter.Value == ' ' || font.GetGlyph(letter.Value, out _)));
    }

    /// <summary>The field takes no more than fits: the player sees why.</summary>
    void ShowLength()
    {
        int length = _wish.text.Length;
        (_length.text, _length.color) = ($"{length} / {LongestWish}", length < LongestWish ? s_someRoom : s_noRoom);
    }

    void Say(string label, string text) => transform.Find(label)!.GetComponent<Text>()!.text = text;
}
