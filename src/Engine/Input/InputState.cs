namespace Engine;

/// <summary>Keys, pointer and touches as they stand for the whole frame.</summary>
static class InputState
{
    const int ButtonCount = 8;

    internal static readonly InputQueue Queue = new();
    internal static readonly Switches Keys = new(Key.Count);
    internal static readonly Switches Buttons = new(ButtonCount);
    internal static readonly TouchList Touches = new();

    internal static Vector2 PointerPosition { get; private set; }
    internal static string TypedText { get; private set; } = "";

    internal static void BeginFrame()
    {
        Keys.ForgetEdges();
        Buttons.ForgetEdges();
        Touches.BeginFrame();
        TypedText = "";
        foreach (var input in Queue.Events) Apply(input);
        Queue.Events.Clear();
        if (Touches.PrimaryPosition is { } position) PointerPosition = position;
    }

    static void Apply(in InputEvent input)
    {
        switch (input.Kind)
        {
            case InputEventKind.KeyDown or InputEventKind.KeyUp:
                Keys.Set(input.Number, input.Kind == InputEventKind.KeyDown);
                break;
            case InputEventKind.PointerDown or InputEventKind.PointerUp:
                Buttons.Set(input.Number, input.Kind == InputEventKind.PointerDown);
                break;
            case InputEventKind.PointerMove:
                PointerPosition = input.Position;
                break;
            case InputEventKind.Text:
                TypedText += input.Text;
                break;
            case InputEventKind.Touch:
                Touches.Apply(new Touch(input.Number, input.Position, input.Phase));
                break;
        }
    }
}
