/*
 * Dumps named entries first, then the array part, one entry per line. A nested table comes back
 * through NestedText into Write with a level one higher, and each call fills a pooled builder of
 * its own.
 */
using System.Collections.Generic;
using System.Text;

namespace Morvek.Base;

/// <summary>The text dump of the two old tables.</summary>
static class TableText
{
    public static string Write<T>(Dictionary<string, T>? table, List<T?>? array, int level) where T : TableValue
    {
        StringBuilder? text = StringBuilderPool.Alloc();
        foreach ((string name, T entry) in table ?? []) Write(text, name, entry, level);
        if (array is { Count: > 0 }) text.Append('\n');
        // Nil slots are skipped but keep their index, so [0] may be followed by [2]. A null array
        // ends the loop at once.
        for (int i = 0; i < array?.Count; i++)
            if (array[i] is { IsNil: false } entry) Write(text, $"[{i}]", entry, level);
        return StringUtils.FreeStringBuilderToString(ref text);
    }

    static void Write(StringBuilder text, string name, TableValue entry, int level)
    {
        text.Append('\t', level).Append(name);
        // The nested text already ends its last line, so a blank line follows it: "a:\n\tb =
        // 1\n\n".
        if (entry.NestedText(level + 1) is { } nested) text.Append(":\n").Append(nested).Append('\n');
        else text.Append(" = ").Append(entry.ToString()).Append('\n');
    }
}
