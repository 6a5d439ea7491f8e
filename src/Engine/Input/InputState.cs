using System;

namespace Engine;

/// <summary>
/// Works off the events of a frame, one after the other: each changes what <see cref="Input"/> answers, and the UI hears of it at once. So each meets
/// the UI as the ones before have left it, as if it had a frame of its own.
/// </summary>
static class InputState
{
    const int ButtonCount = 8;

    internal static readonly InputQueue Queue = new();
    internal static readonly Switches Buttons = new(ButtonCount);
    internal static readonly TouchList Touches = new();

    static Vector2 s_mouse;

    internal static Vector2 PointerPosition { get; private set; }

    internal static void BeginFrame()
    {
        Buttons.ForgetEdges();
        Touches.BeginFrame();
        Typing.BeginFrame();
        foreach (var input in Queue.Take())
        {
            try
            {
                Apply(input);
            }
            catch (Exception failure)
            {
                // A key whose release was lost with it would be held for ever.
                Debug.LogException(failure);
            }
        }
        Typing.EndEvents();
    }

    static void Apply(in InputEvent input)
    {
        switch (input.Kind)
        {
            case InputEventKind.PointerMove:
                PointerPosition = s_mouse = input.Position;
                break;
            case InputEventKind.PointerDown or InputEventKind.PointerUp:
                PointerPosition = s_mouse;
                Buttons.Set(input.Number, input.Kind == InputEventKind.PointerDown);
                if (input.Number == 0) SendToUi(null, input.Kind == InputEventKind.PointerDown ? TouchPhase.Began : TouchPhase.Ended, s_mouse);
                break;
            case InputEventKind.Touch:
                if (Touches.Apply(new Touch(input.Number, input.Position, input.Phase))) PointerPosition = input.Position;
                SendToUi(input.Number, input.Phase, input.Position);
                break;
            case InputEventKind.KeyDown:
                SettleObjects();
                Typing.Press(input.Number);
                break;
            case InputEventKind.KeyUp:
                Typing.Release(input.Number);
                break;
            case InputEventKind.Text:
                SettleObjects();
                Typing.Type(input.Text);
                break;
            case InputEventKind.Composition:
                SettleObjects();
                Typing.Compose(input.Text, input.Number);
                break;
            case InputEventKind.CompositionKept:
                SettleObjects();
                Typing.KeepComposition(Input.keyFocus);
                break;
        }
    }

    /// <param name="finger">Null for the mouse.</param>
    static void SendToUi(int? finger, TouchPhase phase, Vector2 position)
    {
        if (phase is TouchPhase.Moved or TouchPhase.Stationary) return;
        SettleObjects();
        if (phase == TouchPhase.Began) EventSystem.Press(finger, position);
        else EventSystem.Release(finger, position, isClick: phase == TouchPhase.Ended);
    }

    /// <summary>As between two frames: what an earlier event has destroyed is gone, and what it has made is started.</summary>
    static void SettleObjects()
    {
        Guard.Run(Destruction.Flush);
        Guard.Run(LifeCycle.RunStarts);
    }
}
