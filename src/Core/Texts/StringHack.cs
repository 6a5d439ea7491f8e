/*
 * Sets the names of engine objects and compares or edits texts held in a StringBuilder. The
 * overloads of SetObjectName turn their input into a string and end in the first one, which
 * ignores null objects and null names. The builder methods compare characters exactly, and the
 * editing ones change the builder passed in and return it for chaining.
 */
using System;
using System.Text;
using Engine;

namespace Morvek.Core.Internal;

/// <summary>Names objects and edits texts in their builders. Destroyed objects keep their names.</summary>
public static class StringHack
{
    public static void SetObjectName(EngineObject? obj, string? name)
    {
        if (obj != null && name != null) obj.name = name;
    }

    /// <summary>
    /// A null builder becomes a null name, which leaves the object's name as it is.
    /// </summary>
    public static void SetObjectName(EngineObject? obj, StringBuilder? name) => SetObjectName(obj, name?.ToString());
    /// <summary>
    /// The text is formatted before the object is checked, so a malformed format throws even when
    /// the object is null.
    /// </summary>
    public static void SetObjectName(EngineObject? obj, string format, params ReadOnlySpan<object?> args) => SetObjectName(obj, string.Format(format, args));

    public static bool IsNullOrEmpty(StringBuilder? text) => text is not { Length: > 0 };
    public static bool StringBuilder_Equals(StringBuilder text, StringBuilder other) => text.Equals(other);
    public static bool StringBuilder_Equals(StringBuilder text, string other) => text.Equals(other);
    /// <summary>Compares with the beginning of the other text.</summary>
    public static bool StringBuilder_Equals(StringBuilder text, string other, int length) =>
        text.Length == length && length <= other.Length && text.Equals(other.AsSpan(0, length));

    public static bool StringBuilder_StartsWith(StringBuilder text, string start)
    {
        // Keeps the loop from indexing past the end of the builder. An empty start matches any
        // text.
        if (text.Length < start.Length) return false;
        for (int i = 0; i < start.Length; i++)
        {
            if (text[i] != start[i]) return false;
        }
        return true;
    }

    public static StringBuilder StringBuilder_Append(StringBuilder text, StringBuilder addition) => text.Append(addition);
    public static StringBuilder StringBuilder_Insert(StringBuilder text, int index, char addition) => text.Insert(index, addition);
    /// <summary>Inserts up to three texts, one after another.</summary>
    public static StringBuilder StringBuilder_Insert(StringBuilder text, int index, string first, string second = "", string third = "") =>
        text.Insert(index, third).Insert(index, second).Insert(index, first);
}
