using System;
using System.Collections.Generic;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>A question with one or two answers. One that comes while another stands there is answered first; then the other one is back.</summary>
sealed class ConfirmWindow : Dialog
{
    internal sealed record Question(string? Title, string? Content, string? Yes, string? No, Action? OnYes, Action? OnNo, ConfirmType Type)
    {
        internal bool IsChoice => Type != ConfirmType.Yes;
    }

    readonly List<Question> _waiting = [];
    Question _question = null!;

    public override void SetProperties(object? properties)
    {
        if (properties is not Question question) return;
        if (isOpen) _waiting.Add(_question);
        Show(question);
    }

    public override void Accept() => Answer(isYes: true);
    public override void Dismiss() => Answer(isYes: !_question.IsChoice);

    /// <summary>Closes the question without an answer.</summary>
    internal void Withdraw()
    {
        if (_waiting.Count == 0)
        {
            GameWindows.Close<ConfirmWindow>();
            return;
        }
        Question before = _waiting[^1];
        _waiting.RemoveAt(_waiting.Count - 1);
        Show(before);
    }

    /// <summary>The same for the question with this answer, wherever it waits: others may have come since.</summary>
    internal void Withdraw(Action onYes)
    {
        if (isOpen && _question.OnYes == onYes) Withdraw();
        else _waiting.RemoveAll(question => question.OnYes == onYes);
    }

    void Show(Question question)
    {
        _question = question;
        Transform panel = transform.Find("Panel")!;
        panel.Find("Title")!.GetComponent<Text>()!.text = question.Title ?? "";
        panel.Find("Content")!.GetComponent<Text>()!.text = question.Content ?? "";
        var yes = (RectTransform)panel.Find("Yes")!;
        var no = (RectTransform)panel.Find("No")!;
        no.gameObject.SetActive(question.IsChoice);
        // A single answer stands in the middle.
        yes.anchoredPosition = new Vector2(question.IsChoice ? -no.anchoredPosition.x : 0, yes.anchoredPosition.y);
        Prepare(yes, question.Yes, isYes: true);
        Prepare(no, question.No, isYes: false);
    }

    void Prepare(Transform button, string? label, bool isYes)
    {
        button.GetComponentInChildren<Text>(true)!.text = label ?? "";
        button.GetComponent<Button>()!.OnClickSet(() => Answer(isYes));
    }

    /// <summary>The answer may open the next question.</summary>
    void Answer(bool isYes)
    {
        Question answered = _question;
        Withdraw();
        (isYes ? answered.OnYes : answered.OnNo)?.Invoke();
    }
}
