namespace Engine;

enum InputEventKind { KeyDown, KeyUp, Text, PointerMove, PointerDown, PointerUp, Touch }

readonly record struct InputEvent(InputEventKind Kind, int Number = 0, Vector2 Position = default, TouchPhase Phase = default, string? Text = null);
