using System.Collections.Generic;

namespace Engine;

/// <summary>
/// What was pressed, moved and typed since the last frame, in its order; all of it counts in the next one. Windows fill it, tests and scripts do too.
/// Positions are in pixels from the bottom left.
/// </summary>
public sealed class InputQueue
{
    List<InputEvent> _coming = [], _taken = [];

    /// <summary>A key that is held may go down again and again: so it repeats in texts.</summary>
    public void KeyDown(int key) => _coming.Add(new(InputEventKind.KeyDown, key));
    public void KeyUp(int key) => _coming.Add(new(InputEventKind.KeyUp, key));
    public void Type(string text) => _coming.Add(new(InputEventKind.Text, Text: text));
    /// <summary>What an input method shows of a text that is not typed yet, with the caret behind so many of its characters. An empty one ends it.</summary>
    public void Compose(string text, int caret) => _coming.Add(new(InputEventKind.Composition, caret, Text: text));
    /// <summary>What is being composed is typed as it stands: the input method has given it up.</summary>
    public void KeepComposition() => _coming.Add(new(InputEventKind.CompositionKept));
    public void PointerMove(Vector2 position) => _coming.Add(new(InputEventKind.PointerMove, Position: position));
    /// <summary>Button 0 is the primary one.</summary>
    public void PointerDown(int button = 0) => _coming.Add(new(InputEventKind.PointerDown, button));
    public void PointerUp(int button = 0) => _coming.Add(new(InputEventKind.PointerUp, button));
    public void Touch(int finger, TouchPhase phase, Vector2 position) => _coming.Add(new(InputEventKind.Touch, finger, position, phase));

    /// <summary>The events of a frame. What is added while they are worked off belongs to the next one.</summary>
    internal List<InputEvent> Take()
    {
        (_coming, _taken) = (_taken, _coming);
        _coming.Clear();
        return _taken;
    }
}

enum InputEventKind { KeyDown, KeyUp, Text, Composition, CompositionKept, PointerMove, PointerDown, PointerUp, Touch }

readonly record struct InputEvent(InputEventKind Kind, int Number = 0, Vector2 Position = default, TouchPhase Phase = default, string Text = "");
