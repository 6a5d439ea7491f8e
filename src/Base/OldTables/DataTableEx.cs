using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// The older variant table with vectors and colours. What is used of it are its entries, which hold a value of any kind, and the
/// pooled table as an environment.
/// </summary>
public sealed partial class DataTableEx
{
    internal readonly Dictionary<string, Value> m_table = [];
    internal readonly List<Value?> m_array = [];

    /// <summary>Keeps the room, so that a pooled table does not grow again.</summary>
    public void Clear()
    {
        m_array.Clear();
        m_table.Clear();
    }

    /// <summary>One line per entry, nested tables indented.</summary>
    public override string ToString() => ToString(0);

    internal string ToString(int level) => TableText.Write(m_table, m_array, level);
}
