/*
 * Fetches texts by number through one delegate, which the static constructor takes from
 * "DBConfig.DBHelper". GetText gives null while that delegate is missing, so callers need their
 * own fallback.
 */
using System;
using Morvek.Base;

namespace DBConfig;

/// <summary>Texts by number, from the module of the configuration tables.</summary>
public static class DBHelperAPI
{
    public static Func<int, string?>? API_GetText;

    static DBHelperAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.Default);
        exports.AskFor(typeof(DBHelperAPI), "DBConfig.DBHelper", AssemblyID.DBConfig);
        exports.Take(ref API_GetText);
    }

    public static string? GetText(int id) => API_GetText?.Invoke(id);
}
