/*
 * Builds the settings window from PlayerSettings.All: Awake copies the template row once for each
 * choice, and the answer button in it once for each answer. Refresh then writes the words and
 * marks the chosen answers, each time the window is enabled and after each tap, since one choice
 * can change the words of all rows. OnEnable also restarts the short growth that Update carries
 * on.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>The player's settings, one in each row. A tap beside the window closes it.</summary>
sealed class SettingsWindow : Dialog
{
    const float RowHeight = 64, OpeningSeconds = 0.16f, SmallestSize = 0.85f, DoubleTapSeconds = 0.5f;

    static readonly Color s_chosen = new(0.36f, 0.58f, 0.36f, 0.95f), s_other = new(0.3f, 0.32f, 0.42f, 0.9f);

    /// <summary>The label of each setting, and the buttons of its answers.</summary>
    readonly List<(Text Name, Button[] Answers)> _rows = [];
    float _age, _openedAt;

    Transform Panel => transform.Find("Panel")!;

    void Awake()
    {
        transform.Find("Panel/Close")!.GetComponent<Button>()!.OnClickSet(Dismiss);
        transform.Find("Shade")!.GetComponent<Button>()!.OnClickSet(DismissBeside);
        Transform template = Panel.Find("Choice")!;
        foreach (Choice choice in PlayerSettings.All) AddRow(template, choice);
        // Hidden only after the rows are made, because they are copied from it while it is active.
        template.gameObject.SetActive(false);
        ((RectTransform)Panel).sizeDelta += new Vector2(0, RowHeight * _rows.Count);
    }

    /// <summary>Each choice holds at once.</summary>
    public override void Accept() => Dismiss();
    public override void Dismiss() => GameWindows.Close<SettingsWindow>();

    /// <summary>Whoever taps the leaf twice wants the settings to stay.</summary>
    void DismissBeside()
    {
        // The second tap of a double tap lands on the shade, so taps there count only half a
        // second after opening; unscaled time keeps this working while the game is paused.
        if (Time.unscaledTime - _openedAt > DoubleTapSeconds) Dismiss();
    }

    void OnEnable()
    {
        _openedAt = Time.unscaledTime;
        Refresh();
        _age = 0;
        // Sets the small size at once, so that the panel is not first seen at full size.
        Grow();
    }

    void Update()
    {
        if (_age < OpeningSeconds) Grow();
    }

    void Grow()
    {
        // A step is at most 0.04 seconds, so a slow frame cannot skip the growth: it takes at
        // least four steps.
        _age += Math.Min(Time.unscaledDeltaTime, OpeningSeconds / 4);
        float rest = 1 - Math.Min(1, _age / OpeningSeconds);
        // Fast at first, then slower: at an age of 0.04 rest is 0.75 and the scale about 0.92; at
        // 0.16 it is 1.
        Panel.localScale = Vector3.one * (1 - (1 - SmallestSize) * rest * rest);
    }

    /// <summary>The answers share the width of their row.</summary>
    void AddRow(Transform template, Choice choice)
    {
        RectTransform row = Copy(template);
        // Called before the row is added, so the count is that of the rows above: the third row
        // sits 128 lower than the template.
        row.anchoredPosition -= new Vector2(0, RowHeight * _rows.Count);
        Transform button = row.Find("Answers/Answer")!;
        // The count of buttons is settled here, and Refresh reads one answer for each, so a choice
        // must not offer fewer later.
        var answers = new Button[choice.Answers.Length];
        for (int i = 0; i < answers.Length; i++)
        {
            RectTransform copy = Copy(button);
            (copy.anchorMin, copy.anchorMax) = (new Vector2((float)i / answers.Length, 0), new Vector2((i + 1f) / answers.Length, 1));
            // A copy for each turn: the handler would otherwise see the final value of the loop's
            // variable.
            int answer = i;
            answers[i] = copy.GetComponent<Button>()!;
            answers[i].OnClickSet(() =>
            {
                choice.Choose(answer);
                Refresh();
            });
        }
        button.gameObject.SetActive(false);
        _rows.Add((row.Find("Name")!.GetComponent<Text>()!, answers));
    }

    static RectTransform Copy(Transform template)
    {
        var copy = (RectTransform)Instantiate(template.gameObject).transform;
        copy.SetParent(template.parent, false);
        copy.name = template.name;
        return copy;
    }

    /// <summary>Another language changes all of the words.</summary>
    void Refresh()
    {
        Panel.Find("Title")!.GetComponent<Text>()!.text = Words.Choose("Settings", "设置");
        for (int i = 0; i < _rows.Count; i++)
        {
            // Rows were added in the order of All, so one index serves both.
            Choice choice = PlayerSettings.All[i];
            (Text name, Button[] buttons) = _rows[i];
            name.text = choice.Name;
            string[] answers = choice.Answers;
            // Can be -1 when the current language is not among those offered; then no button is
            // marked.
            int chosen = choice.Chosen;
            for (int j = 0; j < buttons.Length; j++)
            {
                buttons[j].GetComponentInChildren<Text>(true)!.text = answers[j];
                buttons[j].GetComponent<Image>()!.color = j == chosen ? s_chosen : s_other;
            }
        }
    }
}
