/*
 * Renders a dataset as indented text. WriteTo and WriteLine call each other for nested datasets,
 * passing one TextBuilder down by reference and raising the level by one each time; named entries
 * come first, then indexed ones.
 */
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>While the contents are written out or copied: a dataset that contains itself is visited once.</summary>
    bool _isVisited;

    /// <summary>One line per entry, nested datasets indented.</summary>
    public override string ToString() => ToString(0);

    public string ToString(int level)
    {
        var text = new TextBuilder();
        try
        {
            WriteTo(ref text, level);
            return text.ToString();
        }
        finally
        {
            text.Dispose();
        }
    }

    void WriteTo(ref TextBuilder text, int level)
    {
        // A dataset met again inside itself adds nothing, so its key stands with no contents and
        // the recursion ends.
        if (_isVisited) return;
        _isVisited = true;
        try
        {
            if (GetTableCount() > 0)
            {
                foreach ((string name, Value entry) in m_table!) WriteLine(ref text, level, name, entry);
            }
            if (GetArrayCount() == 0) return;
            text.Append('\n');
            for (int i = 0; i < m_array!.Count; i++)
            {
                // Skipped positions still count: with only 0 and 2 filled, the lines read [0] and
                // [2].
                if (m_array[i] is { HasValue: true } entry) WriteLine(ref text, level, $"[{i}]", entry);
            }
        }
        finally
        {
            // Cleared even after an exception; otherwise later calls would print nothing. It also
            // lets siblings show the same dataset twice.
            _isVisited = false;
        }
    }

    static void WriteLine(ref TextBuilder text, int level, string key, Value entry)
    {
        for (int i = 0; i < level; i++) text.Append('\t');
        text.Append(key);
        if (entry.Type == SValue.DataType.Dataset)
        {
            text.Append(":\n");
            entry.Get<Dataset>()?.WriteTo(ref text, level + 1);
        }
        else
        {
            text.Append(" = ");
            text.Append(entry.ToString());
        }
        text.Append('\n');
    }
}
