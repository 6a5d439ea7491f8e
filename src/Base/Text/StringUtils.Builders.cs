/*
 * Hands out StringBuilders from StringBuilderPool and takes them back; the caller owns a builder
 * between the two calls and must not use it after freeing it.
 */
using System.Text;

namespace Morvek.Base;

public static partial class StringUtils
{
    static readonly string[] _EmptyStringArray = [];

    public static string[] emptyStringArray => _EmptyStringArray;
    /// <summary>
    /// A fresh builder that does not come from the pool.
    /// </summary>
    public static StringBuilder newStringBuilder => new();

    public static StringBuilder AllocateStringBuilder(bool bigHint = false) => StringBuilderPool.Alloc(bigHint);

    public static void FreeStringBuilder(ref StringBuilder? sb, bool checkSize = false) => StringBuilderPool.Free(ref sb, false);

    public static string FreeStringBuilderToString(ref StringBuilder? sb, bool checkSize = false)
    {
        // The text is copied out before the builder goes back, as the pool may lend it again; a
        // null builder gives "".
        string text = sb?.ToString() ?? "";
        StringBuilderPool.Free(ref sb, false);
        return text;
    }

    public static void FreeStringBuilders(Sys.List<StringBuilder>? list)
    {
        if (list == null) return;
        for (int i = list.Count - 1; i >= 0; i--)
        {
            // A list element cannot be passed by ref, so a local stands in, and Clear then drops
            // the list's references to the freed builders.
            StringBuilder? sb = list[i];
            StringBuilderPool.Free(ref sb, false);
        }
        list.Clear();
    }
}
