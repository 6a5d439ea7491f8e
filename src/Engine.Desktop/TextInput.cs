using System;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>
/// The window's input methods, such as those for Chinese. They take the keys of the whole window, so they have their turn only while the player types into
/// something, and each thing that is typed into begins anew.
/// </summary>
sealed unsafe class TextInput(SDL_Window* window, InputQueue input)
{
    Behaviour? _writer;
    SDL_Rect _area;

    /// <summary>To be called once per frame.</summary>
    /// <param name="density">Pixels per unit of the window's own places.</param>
    internal void Follow(Behaviour? focus, float density)
    {
        // A key that is held since before would be written again and again.
        Behaviour? writer = focus is IKeyListener && (ReferenceEquals(focus, _writer) || !Typing.IsStray) ? focus : null;
        if (!ReferenceEquals(writer, _writer))
        {
            if (_writer is not null)
            {
                SDL_StopTextInput(window);
                input.Compose("", 0);
            }
            if (writer is not null) SDL_StartTextInput(window);
            (_writer, _area) = (writer, default);
        }
        if ((writer as IKeyListener)?.caret is { } caret) ShowCaret(caret, density);
    }

    internal void Take(in SDL_TextInputEvent typed) => input.Type(Marshal.PtrToStringUTF8((nint)typed.text) ?? "");

    /// <summary>Its own caret goes by whole letters; a part that is being chosen for begins there.</summary>
    internal void Take(in SDL_TextEditingEvent edited)
    {
        string text = Marshal.PtrToStringUTF8((nint)edited.text) ?? "";
        int caret = 0;
        for (int letters = edited.start; caret < text.Length && letters != 0; letters--) caret += char.IsSurrogatePair(text, caret) ? 2 : 1;
        input.Compose(text, caret);
    }

    /// <summary>Another window has the keys now. Input methods forget the word without a word, or would go on with it later.</summary>
    internal void Leave()
    {
        SDL_ClearComposition(window);
        input.KeepComposition();
    }

    /// <summary>What there is to choose from is shown below.</summary>
    void ShowCaret(Rect caret, float density)
    {
        var area = new SDL_Rect
        {
            x = (int)(caret.x / density), y = (int)((Screen.height - caret.yMax) / density), w = 1, h = (int)MathF.Ceiling(caret.height / density),
        };
        if (area.Equals(_area)) return;
        _area = area;
        SDL_SetTextInputArea(window, &area, 0);
    }
}
