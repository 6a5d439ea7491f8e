/*
 * Takes the player's wish, has it judged and sends it for one lantern. Awake wires the controls,
 * SetProperties receives the lantern's number and OnEnable empties the paper. HangUp starts a
 * routine that waits for the verdict, calls the script's Send and watches Wishes for the text.
 * Success closes the window; otherwise a tip appears and the text stays for another try.
 */
using System.Collections.Generic;
using Engine;
using Game.UI;
using Morvek.Base;
using Morvek.Core;
using Verdict = PlumeGame.TextQuestion.Verdict;

namespace PlumeGame;

/// <summary>The paper on which the player writes a wish. It stays until the wish hangs on its lantern, or the player gives up.</summary>
sealed class WishWindow : UiWindow
{
    /// <summary>The game server takes no longer one.</summary>
    const int LongestWish = 60;
    /// <summary>
    /// Counted in real time, so a slowed or paused game clock doesn't stretch the wait.
    /// </summary>
    const float AnswerSec = 5;

    [NotStored] InputField _wish = null!;
    int _lantern;
    bool _isSending;

    void Awake()
    {
        _wish = transform.Find("Panel/Paper")!.GetComponent<InputField>()!;
        (_wish.textComponent, _wish.characterLimit) = (_wish.transform.Find("Text")!.GetComponent<Text>(), LongestWish);
        _wish.onSubmit.AddListener(_ => HangUp());
        transform.Find("Shade")!.GetComponent<Button>()!.OnClickSet(GameWindows.Close<WishWindow>);
        transform.Find("Panel/No")!.GetComponent<Button>()!.OnClickSet(GameWindows.Close<WishWindow>);
        transform.Find("Panel/Yes")!.GetComponent<Button>()!.OnClickSet(HangUp);
    }

    /// <summary>Gets the number of the lantern.</summary>
    public override void SetProperties(object? properties)
    {
        if (properties is int lantern) _lantern = lantern;
    }

    void OnEnable()
    {
        Say("Panel/Title", Words.Choose("What do you wish for?", "你有什么心愿？"));
        Say("Panel/Yes/Label", Words.Choose("Hang it up", "挂上灯笼"));
        Say("Panel/No/Label", Words.Choose("Not now", "下次吧"));
        _wish.text = "";
        _wish.ActivateInputField();
    }

    void HangUp()
    {
        string wish = _wish.text.Trim();
        // Blanks alone count as nothing: three spaces trim to length 0, and the field gets the
        // focus back instead of a wish being sent.
        if (wish.Length == 0) _wish.ActivateInputField();
        else if (!_isSending && Root.coro is { } routines)
        {
            // A second click may come before the first step.
            _isSending = true;
            // Lantern and text are handed over as they are now; later changes to the field or to
            // _lantern don't reach the running routine.
            routines.RunCoroutine(HangUp(_lantern, wish), RoutineSegment.Update);
        }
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
                // Send's result isn't used: success means that Wishes holds exactly this text for
                // the lantern. It is looked up after each frame's pause, so a wait begun at second
                // 100 gives up at about 105.
                for (float end = Time.realtimeSinceStartup + AnswerSec; !isHanging && Time.realtimeSinceStartup < end; isHanging = Wishes.Find(lantern)?.Text == wish) yield return 0;
            }
            // Only Refused asks for other words. Any other failure, such as no answer in time
            // after Passes, gets the tip about the wind.
            if (isHanging) GameWindows.Close<WishWindow>();
            else CommonUtils.ShowTips(question.Answer == Verdict.Refused
                ? Words.Choose("Please find other words.", "请换一种说法。")
                : Words.Choose("The wind took it away. Please try again.", "心愿被风吹走了，请再试一次。"));
        }
        finally
        {
            // Runs also when the question or Send throws; otherwise the sign of waiting would stay
            // and no further wish could be sent.
            _isSending = false;
            CommonUtilsAPI.StopWaiting(waiting);
        }
    }

    void Say(string label, string text) => transform.Find(label)!.GetComponent<Text>()!.text = text;
}
