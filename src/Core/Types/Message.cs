using System;
using System.Collections.Generic;
using System.Globalization;
using Morvek.Base;

namespace Morvek.Game;

/// <summary>Reads a line that somebody has typed as parameters with types.</summary>
public static class Message
{
    public static readonly char[] ParamSep = [',', ';', ' '];

    public enum DataType { Unknown = 0, Bool = 1, UnsignedInteger = 2, Integer = 3, Float = 4, String = 5 }

    public sealed class Params : List<(DataType Type, object Value)>;

    /// <summary>Guesses the type by the characters. Numbers count as signed.</summary>
    public static DataType ParseType(string value)
    {
        int digits = 0, letters = 0, points = 0;
        foreach (char c in value)
        {
            if (char.IsDigit(c)) digits++;
            else if (char.IsLetter(c)) letters++;
            else if (c == '.') points++;
        }
        if (digits > 0 && letters == 0) return points == 1 ? DataType.Float : DataType.Integer;
        return IsWord(value, "true") || IsWord(value, "false") ? DataType.Bool : DataType.String;
    }

    /// <summary>Null for a text that is no value of the type.</summary>
    public static object? ParseValue(DataType t, string source)
    {
        switch (t)
        {
            case DataType.Bool:
                if (bool.TryParse(source, out bool flag)) return flag;
                return int.TryParse(source, CultureInfo.InvariantCulture, out int number) ? number != 0 : Fail("parse bool value failed!");
            case DataType.UnsignedInteger:
                return uint.TryParse(source, CultureInfo.InvariantCulture, out uint unsigned) ? unsigned : Fail("parse uint value failed!");
            case DataType.Integer:
                return int.TryParse(source, CultureInfo.InvariantCulture, out int integer) ? integer : Fail("parse int value failed!");
            case DataType.Float:
                return float.TryParse(source, CultureInfo.InvariantCulture, out float real) ? real : Fail("parse int float failed!");
            case DataType.String:
                return source;
            default:
                return Fail("Invalid msg param type!");
        }
    }

    /// <summary>Stops at the first value that does not fit; those before it stay.</summary>
    /// <param name="format">
    /// A letter for each value: b, i, u, f or s. "..." leaves it and all that follow to a guess, as does no format at all. A single "s" takes the
    /// whole line.
    /// </param>
    public static void ParseParams(ref Params? o, string? source, string? format)
    {
        if (o == null || string.IsNullOrEmpty(source)) return;
        o.Clear();
        if (IsWord(format, "s"))
        {
            o.Add((DataType.String, source));
            return;
        }
        string[] values = Split(source);
        if (string.IsNullOrEmpty(format)) ParseGuessed(o, values);
        else ParseFormatted(o, values, format);
    }

    static void ParseGuessed(Params o, string[] values)
    {
        foreach (string value in values)
        {
            if (TryAdd(o, ParseType(value), value)) continue;
            ULogFile.Shared.instance.LogError("Invalid paramter: " + value);
            return;
        }
    }

    static void ParseFormatted(Params o, string[] values, string format)
    {
        string[] types = Split(format);
        bool guesses = false;
        for (int i = 0; i < values.Length && (guesses || i < types.Length); i++)
        {
            guesses |= i < types.Length && types[i] == "...";
            if (TryAdd(o, guesses ? ParseType(values[i]) : TypeOf(types[i], format), values[i])) continue;
            ULogFile.Shared.instance.LogError("parse parameter failed: [{0}]", values[i]);
            return;
        }
    }

    static DataType TypeOf(string entry, string format)
    {
        switch (char.ToLowerInvariant(entry[0]))
        {
            case 'b': return DataType.Bool;
            case 'f': return DataType.Float;
            case 'i': return DataType.Integer;
            case 's': return DataType.String;
            case 'u': return DataType.UnsignedInteger;
            default:
                ULogFile.Shared.instance.LogError("Invalid typename list! [{0}]", format);
                return DataType.Unknown;
        }
    }

    static bool TryAdd(Params o, DataType type, string text)
    {
        if (ParseValue(type, text) is not { } value) return false;
        o.Add((type, value));
        return true;
    }

    static string[] Split(string text) => text.Split(ParamSep, StringSplitOptions.RemoveEmptyEntries);

    static bool IsWord(string? text, string word) => string.Equals(text, word, StringComparison.OrdinalIgnoreCase);

    static object? Fail(string message)
    {
        ULogFile.Shared.instance.LogError(message);
        return null;
    }
}
