/*
 * Fills the panel from a Question and closes the window on either answer. SetProperties sets the
 * texts, places the buttons and hands each its label and action; properties of another type leave
 * the window as it was.
 */
using System;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>A question with one or two answers.</summary>
sealed class ConfirmWindow : UiWindow
{
    internal sealed record Question(string? Title, string? Content, string? Yes, string? No, Action? OnYes, Action? OnNo, ConfirmType Type);

    public override void SetProperties(object? properties)
    {
        if (properties is not Question question) return;
        Transform panel = transform.Find("Panel")!;
        panel.Find("Title")!.GetComponent<Text>()!.text = question.Title ?? "";
        panel.Find("Content")!.GetComponent<Text>()!.text = question.Content ?? "";
        var yes = (RectTransform)panel.Find("Yes")!;
        var no = (RectTransform)panel.Find("No")!;
        // Each type but Yes shows both buttons, with Yes as the mirror image of No: if No stands
        // at x = 120, Yes goes to -120.
        bool isChoice = question.Type != ConfirmType.Yes;
        no.gameObject.SetActive(isChoice);
        // A single answer stands in the middle.
        yes.anchoredPosition = new Vector2(isChoice ? -no.anchoredPosition.x : 0, yes.anchoredPosition.y);
        Prepare(yes, question.Yes, question.OnYes);
        Prepare(no, question.No, question.OnNo);
    }

    /// <summary>The answer may open the next question.</summary>
    static void Prepare(Transform button, string? label, Action? answer)
    {
        button.GetComponentInChildren<Text>(true)!.text = label ?? "";
        button.GetComponent<Button>()!.OnClickSet(() =>
        {
            // Closing comes first: the other way round, it would shut a question that the answer
            // has just opened in this same window.
            GameWindows.Close<ConfirmWindow>();
            answer?.Invoke();
        });
    }
}
