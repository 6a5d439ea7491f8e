using System.Collections.Generic;

namespace Engine;

/// <summary>
/// What was pressed, moved and typed since the last frame; all of it counts in the next one. Windows fill it, tests and scripts do too.
/// Positions are in pixels from the bottom left.
/// </summary>
public sealed class InputQueue
{
    readonly List<InputEvent> _events = [];

    internal List<InputEvent> Events => _events;

    public void KeyDown(int key) => _events.Add(new(InputEventKind.KeyDown, key));
    public void KeyUp(int key) => _events.Add(new(InputEventKind.KeyUp, key));
    public void Type(string text) => _events.Add(new(InputEventKind.Text, Text: text));
    public void PointerMove(Vector2 position) => _events.Add(new(InputEventKind.PointerMove, Position: position));
    /// <summary>Button 0 is the primary one.</summary>
    public void PointerDown(int button = 0) => _events.Add(new(InputEventKind.PointerDown, button));
    public void PointerUp(int button = 0) => _events.Add(new(InputEventKind.PointerUp, button));
    public void Touch(int finger, TouchPhase phase, Vector2 position) => _events.Add(new(InputEventKind.Touch, finger, position, phase));
}

enum InputEventKind { KeyDown, KeyUp, Text, PointerMove, PointerDown, PointerUp, Touch }

readonly record struct InputEvent(InputEventKind Kind, int Number = 0, Vector2 Position = default, TouchPhase Phase = default, string? Text = null);
