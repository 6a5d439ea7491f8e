using System;
using Engine;
using Game.UI;

namespace PlumeGame;

/// <summary>The player's choices, one in each row. A tap beside the window closes it.</summary>
sealed class SettingsWindow : Dialog
{
    const float OpeningSeconds = 0.16f, SmallestSize = 0.85f;

    static readonly Color s_chosen = new(0.36f, 0.58f, 0.36f, 0.95f), s_other = new(0.3f, 0.32f, 0.42f, 0.9f);

    float _age;

    Transform Panel => transform.Find("Panel")!;

    void Awake()
    {
        foreach (string path in (ReadOnlySpan<string>)["Shade", "Panel/Close"]) transform.Find(path)!.GetComponent<Button>()!.OnClickSet(Dismiss);
        for (int i = 0; i < Choices.All.Length; i++) Prepare(Panel.Find($"Choice{i}/Answers")!, Choices.All[i]);
    }

    /// <summary>Each choice holds at once.</summary>
    internal override void Accept() => Dismiss();
    internal override void Dismiss() => GameWindows.Close<SettingsWindow>();

    void OnEnable()
    {
        Refresh();
        _age = 0;
        Grow();
    }

    void Update()
    {
        if (_age < OpeningSeconds) Grow();
    }

    void Grow()
    {
        _age += Math.Min(Time.unscaledDeltaTime, OpeningSeconds / 4);
        float rest = 1 - Math.Min(1, _age / OpeningSeconds);
        Panel.localScale = Vector3.one * (1 - (1 - SmallestSize) * rest * rest);
    }

    /// <summary>The answers share the width of their row.</summary>
    void Prepare(Transform answers, Choice choice)
    {
        int count = choice.Answers().Length;
        for (int i = 0; i < answers.childCount; i++)
        {
            var button = (RectTransform)answers.GetChild(i);
            button.gameObject.SetActive(i < count);
            (button.anchorMin, button.anchorMax) = (new Vector2((float)i / count, 0), new Vector2((i + 1f) / count, 1));
            int answer = i;
            button.GetComponent<Button>()!.OnClickSet(() =>
            {
                choice.Choose(answer);
                Refresh();
            });
        }
    }

    /// <summary>Another language changes all of the words.</summary>
    void Refresh()
    {
        Panel.Find("Title")!.GetComponent<Text>()!.text = Words.Choose("Settings", "设置");
        for (int i = 0; i < Choices.All.Length; i++)
        {
            Transform row = Panel.Find($"Choice{i}")!;
            row.Find("Name")!.GetComponent<Text>()!.text = Choices.All[i].Name();
            string[] answers = Choices.All[i].Answers();
            int chosen = Choices.All[i].Read();
            for (int j = 0; j < answers.Length; j++)
            {
                Transform button = row.Find($"Answers/Answer{j}")!;
                button.GetComponentInChildren<Text>(true)!.text = answers[j];
                button.GetComponent<Image>()!.color = j == chosen ? s_chosen : s_other;
            }
        }
    }
}
