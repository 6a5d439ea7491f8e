/*
 * Keeps the newest log lines in a bounded queue and draws a window of them above a prompt, on a
 * canvas built when Show first runs. Opening takes the key focus, so typed text and keys then
 * arrive through IKeyListener; Return hands the prompt to Enter, which runs it through
 * CommandRunner and queues the echo and the answer. Log messages join the same queue while the
 * component is enabled, and ShowText redraws from that state.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine;

/// <summary>
/// Shows the last log lines over the game and takes commands. The key above the tabulator opens and closes it; Page Up and Page Down lead to earlier lines.
/// </summary>
[InstalledOnly]
public sealed class IngameConsole : Behaviour, IKeyListener
{
    const int OpenKey = '`', Lines = 22, MostLines = 200;

    readonly Queue<string> _lines = new();
    Canvas? _canvas;
    Text? _shown;
    string _typed = "", _composition = "";
    /// <summary>How many of the last lines are left out.</summary>
    int _back;

    public bool isOpen { get; private set; }

    [ConsoleMethod("help", "Lists the commands")]
    public static string ListCommands() => string.Join('\n', CommandRunner.All.Select(static command => $"{command.Name}  {command.Description}"));

    /// <summary>Runs a line as if it had been typed.</summary>
    public void Enter(string line)
    {
        Write("> " + line);
        string answer = CommandRunner.Run(line);
        if (answer.Length > 0) Write(answer);
    }

    public void Show(bool open)
    {
        isOpen = open;
        if (_canvas == null) Build();
        _canvas!.gameObject.SetActive(open);
        if (open) Input.keyFocus = this;
        else Input.EndKeyFocus(this);
        // Lines that came while it was closed were only queued, so opening has to draw them.
        ShowText();
    }

    void OnEnable() => Application.logMessageReceived += Hear;
    void OnDisable() => Application.logMessageReceived -= Hear;

    /// <summary>Only opens the console: an open one has the keyboard focus, and hears the key that closes it in KeyDown.</summary>
    void Update()
    {
        if (Input.GetKeyDown(OpenKey)) Show(!isOpen);
        // ShowText stores the composition it drew, so this redraws once per change and not in
        // every frame.
        if (isOpen && _composition != Input.composition) ShowText();
    }

    Rect? IKeyListener.caret => _shown?.FindPlace(_shown.text.Length);

    void IKeyListener.Type(string text)
    {
        // The key that opens and closes the console also types this character, which must not land
        // in the prompt.
        _typed += text.Replace("`", "");
        ShowText();
    }

    void IKeyListener.KeyDown(int key, bool isRepeat)
    {
        if (key == OpenKey && !isRepeat) Show(false);
        if (key == Key.Backspace)
        {
            _typed = InputField.WithoutLast(_typed);
            ShowText();
        }
        if (key is Key.PageUp or Key.PageDown)
        {
            // With 50 lines, Page Up goes from 0 to 22 and then stops at 28, where the oldest 22
            // show; with 22 or fewer it stays at 0.
            _back = Math.Clamp(_back + (key == Key.PageUp ? Lines : -Lines), 0, Math.Max(_lines.Count - Lines, 0));
            ShowText();
        }
        if (key != Key.Return || _typed.Length == 0) return;
        // Taken and cleared before the run, because Enter redraws: the echo then appears over an
        // empty prompt, at the newest lines.
        string line = _typed;
        (_typed, _back) = ("", 0);
        Enter(line);
    }

    void Hear(string message, string stackTrace, LogType type) => Write(type == LogType.Log ? message : $"{type}: {message}");

    void Write(string text)
    {
        // Split so that the limit and the paging count single lines, even for an answer of many.
        foreach (string line in text.Split('\n')) _lines.Enqueue(line);
        while (_lines.Count > MostLines) _lines.Dequeue();
        if (isOpen) ShowText();
    }

    void ShowText()
    {
        _composition = Input.composition;
        if (_shown != null) _shown.text = string.Join('\n', _lines.SkipLast(_back).TakeLast(Lines)) + $"\n> {_typed}{_composition}_";
    }

    void Build()
    {
        _canvas = new GameObject("Console").AddComponent<Canvas>();
        _canvas.sortingOrder = short.MaxValue;
        _canvas.transform.SetParent(transform, false);
        Image back = Fill(new GameObject("Back").AddComponent<Image>(), _canvas.transform, 0);
        back.color = new Color(0, 0, 0, 0.8f);
        _shown = Fill(new GameObject("Lines").AddComponent<Text>(), back.transform, 12);
        (_shown.alignment, _shown.supportRichText, _shown.fontSize) = (TextAnchor.LowerLeft, false, 15);
    }

    /// <summary>
    /// Stretches the graphic over its parent, inset by the border on each side.
    /// </summary>
    static T Fill<T>(T graphic, Transform parent, float border) where T : Graphic
    {
        RectTransform place = graphic.rectTransform;
        place.SetParent(parent, false);
        (place.anchorMin, place.anchorMax) = (Vector2.zero, Vector2.one);
        (place.offsetMin, place.offsetMax) = (Vector2.one * border, Vector2.one * -border);
        return graphic;
    }
}
