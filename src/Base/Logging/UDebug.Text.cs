/*
 * Builds texts for logging, wrapped in colour tags when the calling thread has a colour set. The
 * formatting overloads run BeginText, AppendFormat and EndText in that order, and the colour must
 * not change in between, or the tags would not pair up. SetColor sets the colour for a block and
 * then restores the former one.
 */
using System;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

// What formats never fails towards its caller: the worst is an empty text.
partial class UDebug
{
    [ThreadStatic] static int _ColorIndex;

    /// <summary>The colour of what this thread prints; an unknown one counts as none.</summary>
    public static ColorIndex color
    {
        get => (ColorIndex)_ColorIndex;
        // The cast turns a negative value into a large one, -1 into 4294967295, so one comparison
        // rejects both sides.
        set => _ColorIndex = (uint)value <= (uint)ColorIndex.Clear ? (int)value : 0;
    }

    public static SetColor ChangeColor(ColorIndex color) => new(color);

    /// <summary>Colours what the calling thread prints until the end of a block.</summary>
    public readonly struct SetColor : IDisposable
    {
        readonly ColorIndex oldValue;
        /// <summary>
        /// False in default(SetColor), which remembers no colour, so its Dispose leaves the current
        /// one alone.
        /// </summary>
        readonly bool valid;

        public SetColor(ColorIndex color)
        {
            valid = true;
            oldValue = UDebug.color;
            UDebug.color = color;
        }

        public void Dispose()
        {
            if (valid) color = oldValue;
        }
    }

    /// <summary>
    /// Braces are not interpreted here, and null stays null without tags.
    /// </summary>
    public static string? SafeFormat(string? s) =>
        s == null || color == ColorIndex.Default ? s : string.Concat(ColorHelper.GetColorHTML(color), s, ColorHelper.ClosingTag);

    public static string SafeFormat(string? format, params object?[]? args)
    {
        TextBuilder text = BeginText();
        bool formatted = format != null && text.AppendFormat(format, args);
        return EndText(ref text, formatted);
    }

    [Overloads(16)]
    public static string SafeFormat<T1>(string? format, T1 arg1)
    {
        TextBuilder text = BeginText();
        bool formatted = format != null && text.AppendFormat(format, arg1);
        return EndText(ref text, formatted);
    }

    static TextBuilder BeginText()
    {
        var text = new TextBuilder();
        if (color != ColorIndex.Default) text.Append(ColorHelper.GetColorHTML(color));
        return text;
    }

    static string EndText(ref TextBuilder text, bool formatted)
    {
        if (color != ColorIndex.Default) text.Append(ColorHelper.ClosingTag);
        // A null or failed format drops the colour tags too, so no empty pair is left.
        string result = formatted ? text.ToString() : "";
        text.Dispose();
        return result;
    }
}
