using System;
using Morvek.Localization;
using SimpleText = Morvek.Base.ApplicationStreamingAssetsLoader.SimpleText;

namespace Launcher;

/// <summary>
/// A status text ends in six places: as many dots as the animation shows, and NULs, which are not drawn. So the dots survive a change
/// of the text, and the text does not move while they come and go.
/// </summary>
static class LoadingText
{
    internal const int TailLength = 6;

    const string EllipsisCharacters = ".\0…";
    static readonly string[] s_tails = Array.ConvertAll([0, 1, 2, 3, 4, 5, 6], dots => new string('.', dots) + new string('\0', TailLength - dots));

    /// <summary>The text in the player's language. The launcher's texts are written in Chinese, and its table translates them.</summary>
    internal static string Translate(string? text) => string.IsNullOrEmpty(text) ? "" : SimpleText.GetLocalizedText(text, Locale.curLanguage).Item2;

    internal static string TrimEnding(string? text) => text?.TrimEnd(EllipsisCharacters.ToCharArray()) ?? "";

    internal static string PadEnding(string? text) => string.IsNullOrEmpty(text) ? "" : TrimEnding(text) + s_tails[0];

    /// <summary>Puts a new text in place of the shown one and keeps its dots.</summary>
    internal static string ReplaceTextWithEnding(string shown, string? text)
    {
        int dots = CountDots(shown);
        return dots > 0 ? TrimEnding(text) + s_tails[dots] : PadEnding(text);
    }

    /// <summary>-1 for a text without the six places.</summary>
    internal static int CountTail(string text) =>
        text.Length > TailLength && text.AsSpan(text.Length - TailLength).IndexOfAnyExcept(EllipsisCharacters) < 0 ? CountDots(text) : -1;

    internal static string WithDots(string text, int dots) => string.Concat(text.AsSpan(0, text.Length - TailLength), s_tails[dots]);

    static int CountDots(string text)
    {
        int dots = 0;
        for (int i = text.Length - 1; i >= 0 && i >= text.Length - TailLength && EllipsisCharacters.Contains(text[i]); i--) dots += text[i] == '.' ? 1 : 0;
        return dots;
    }
}
