/*
 * Resolves the folder of the language-dependent tables, in the tree that scripts currently use or
 * in the installed one. A root property goes through DatabaseOf, which searches the disk once per
 * tree and keeps the result in the tree's Database field. Setting a different language or
 * fall-back clears both trees' results, so the next question searches again.
 */
using System;
using System.IO;

namespace Morvek.Base;

// The game's tables lie in one folder for each language.
partial class ProjectPath
{
    const string DatabaseName = "Database";

    static string __dbLocaleFallback = "";
    static string __dbLocaleTag = "";
    static bool dbLocaleTagLazyInit = true;

    /// <summary>Gives the language when it is first asked for and nobody has set one.</summary>
    public static Func<string>? dbLocaleTagLazyInitializer;

    public static string dbLocale
    {
        get
        {
            if (!dbLocaleTagLazyInit || __dbLocaleTag != "") return __dbLocaleTag;
            // Cleared before the call, so an initializer that itself reads dbLocale gets ""
            // instead of recursing.
            dbLocaleTagLazyInit = false;
            if (dbLocaleTagLazyInitializer == null) return "";
            __dbLocaleTag = Utils.PRCall(dbLocaleTagLazyInitializer, "") ?? "";
            using var yellow = UDebug.ChangeColor(ColorIndex.Yellow);
            UDebug.Print("Lazy initialize DBLocal: '{0}'", __dbLocaleTag);
            return __dbLocaleTag;
        }
        set
        {
            // Comes before the comparison: assigning "" to a still empty language also keeps the
            // initializer from being asked.
            dbLocaleTagLazyInit = false;
            if (value == __dbLocaleTag) return;
            __dbLocaleTag = value ?? "";
            ForgetDatabaseFolders();
        }
    }

    /// <summary>Takes the place of a language without a folder.</summary>
    public static string dbLocaleFallback
    {
        get => __dbLocaleFallback;
        set
        {
            if (value == __dbLocaleFallback) return;
            __dbLocaleFallback = value ?? "";
            ForgetDatabaseFolders();
        }
    }

    public static string LUA_DATABASE_ROOT => DatabaseOf(CurrentCode);
    public static string LUA_DATABASE_INSTALLED_ROOT => DatabaseOf(s_installed);

    /// <summary>The folder in a data package. Here the fall-back counts before the language itself.</summary>
    public static string LUA_DATABASE_LOCAL_ROOT => StringUtils.CombinePath(DatabaseName, dbLocaleFallback != "" ? dbLocaleFallback : dbLocale);

    /// <summary>
    /// While Database is set, neither the language nor the disk is consulted.
    /// </summary>
    static string DatabaseOf(Layout tree) => tree.Database ??= FindDatabase($"{tree.Root}/{DatabaseName}", dbLocale);

    static string FindDatabase(string root, string locale)
    {
        if (locale == "") return root;
        string folder = $"{root}/{locale}", fallback = $"{root}/{dbLocaleFallback}";
        // With locale "fr" and fall-back "en", "en" is taken only if its folder exists and that of
        // "fr" doesn't; if both are missing, the path for "fr" is returned, so callers can get a
        // folder that isn't there.
        if (Directory.Exists(folder) || dbLocaleFallback == "" || dbLocaleFallback == locale || !Directory.Exists(fallback)) return folder;
        ULogFile.Shared.instance.Log("Database for locale '{0}' does not exists, fallback to: '{1}'", locale, dbLocaleFallback);
        return fallback;
    }

    static void ForgetDatabaseFolders() => s_installed.Database = s_copy.Database = null;
}
