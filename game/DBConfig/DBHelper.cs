using System;
using Morvek.Base;

namespace DBConfig;

public static class DBHelper
{
    public static void ExportAPIs(Dataset? exports) => exports?.Set<Func<int, string?>>("API_GetText", GetText);

    /// <summary>Null when there is no text of the number.</summary>
    public static string? GetText(int id) => Texts.Table.Find(id.ToString())?.Text;

    /// <summary>Every table is read anew when it is next asked for.</summary>
    public static void ClearCacheEx()
    {
        foreach (ITable table in DBCache.Tables) table.Clear();
    }
}
