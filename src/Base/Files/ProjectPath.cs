using System;
using System.IO;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Where the game's files lie on the device. The same tree of data exists twice: as it was installed, read-only, and, once the patch system
/// has put it there, as a copy that it updates. Every path leads to the copy as soon as that is complete.
/// </summary>
public static class ProjectPath
{
    public const string
        ROOT_NAME = "FileRoot",
        LUA_ROOT_NAME = "LuaRoot",
        LUA_DB_LOCALE_FALLBACK = "Universal",
        SOUNDROOT_NAME = "Sound",
        SOUNDLIST_FILENAME = "Sound.xml",
        VERSION_FILENAME = "AssetsVersion.json";

    public const string BuildProject_NameTag = "_build", RemoteProject_NameTag = "_remote", SourceCodeProject_NameTag = "src_";

    const string DatabaseName = "Database";

    public static readonly RuntimePlatform platform = Application.platform;
    public static readonly string persistentDataPath = PersistentPath.persistentDataPath;
    /// <summary>The data as it was installed; on Android an address in the package, which no file operation can open.</summary>
    public static readonly string streamingAssetsPath = Application.streamingAssetsPath;
    /// <summary>On Android the package file.</summary>
    public static readonly string dataPath = Application.dataPath;
    /// <summary>The copy of the data.</summary>
    public static readonly string persistentDataPath_StreamingAssets = persistentDataPath + "/StreamingAssets";

    /// <summary>The file that the patch system writes into the copy last: once it exists, the copy is complete.</summary>
    static readonly string s_lastFileOfCopy = StringUtils.CombinePath(persistentDataPath_StreamingAssets, VERSION_FILENAME);
    static readonly string s_logRoot = FindLogRoot();

    static readonly Layout s_installed = new(streamingAssetsPath), s_copy = new(persistentDataPath_StreamingAssets);

    /// <summary>Above 0 the copy is in use; the number grows each time it is found again.</summary>
    internal static int _hasAssetsTransferred;

    /// <summary>Gives the language of the tables when nobody has set one. It is asked until it knows.</summary>
    public static Func<string>? dbLocaleTagLazyInitializer;

    static string s_dbLocale = "", s_dbLocaleFallback = "";
    static bool s_asksForLocale = true;

    public static string LOG_ROOT => s_logRoot;
    public static string writablePath => persistentDataPath;
    public static string writableStreamingAssets => persistentDataPath_StreamingAssets;

    public static string ROOT => Current.Files;
    public static string LOCAL_ROOT => ROOT_NAME;
    public static string LUAFILE_LUA_ROOT => CurrentCode.Scripts;
    public static string LUAFILE_LUA_INSTALLED_ROOT => s_installed.Scripts;
    public static string LUAFILE_LUA_LOCAL_ROOT => LUA_ROOT_NAME;
    public static string soundListFilePath => Current.SoundList;
    public static string localVersionPath => Current.Version;
    public static string globalConfigPath => Current.Config;

    /// <summary>Whether the game lives from the copy alone, complete or not.</summary>
    public static bool isDownloaderApp { get; set; }

    public static bool hasAssetsTransferred => AssetRootVersion > 0;

    static Layout Current => hasAssetsTransferred || isDownloaderApp ? s_copy : s_installed;

    /// <summary>For scripts, tables among them: they run unsigned, so none may come from a folder that other programs write to.</summary>
    static Layout CurrentCode => PersistentPath.isShared ? s_installed : Current;

    static int AssetRootVersion
    {
        get
        {
            int version = _hasAssetsTransferred;
            if (version > 0 || !Application.isPlaying || !File.Exists(s_lastFileOfCopy)) return version;
            // Folders that were looked for in the unfinished copy may be there now.
            ForgetDatabaseFolders();
            return _hasAssetsTransferred = Math.Abs(version) + 1;
        }
    }

    /// <summary>Finds the folders before anything needs them. Without one to write to the game could keep nothing: it ends.</summary>
    public static void Setup()
    {
        if (persistentDataPath != "") return;
        Debug.LogError($"The game cannot write to '{Application.persistentDataPath}' nor to any other folder of this device; it ends.");
        Application.Exit(-1);
    }

    /// <summary>Whether the path leads into the copy, whose files came over the net.</summary>
    public static bool IsInCopy(string path) => path.StartsWith(persistentDataPath_StreamingAssets + "/", StringComparison.Ordinal);

    public static string GetAssetRoot() => Current.Root;

    /// <summary>Looks for the copy anew at the next question, after it was deleted or changed.</summary>
    public static void ResetAssetsTransferredVersion()
    {
        int version = _hasAssetsTransferred;
        _hasAssetsTransferred = -Math.Abs(version);
        ForgetDatabaseFolders();
        ULogFile.Shared.instance.Log("ResetAssetsTransferredVersion: {0} -> {1}", version, _hasAssetsTransferred);
    }

    static string FindLogRoot()
    {
        bool isDesktop = OperatingSystem.IsWindows() && File.Exists("Engine.Desktop.dll");
        return (isDesktop ? Environment.CurrentDirectory.Replace('\\', '/') : persistentDataPath) + "/Log";
    }

    /// <summary>The paths in one of the two trees.</summary>
    sealed class Layout(string root)
    {
        internal readonly string Root = root, Files = $"{root}/{ROOT_NAME}", Scripts = $"{root}/{LUA_ROOT_NAME}", Config = $"{root}/Config",
            SoundList = $"{root}/{SOUNDROOT_NAME}/{SOUNDLIST_FILENAME}", Version = $"{root}/{VERSION_FILENAME}";

        /// <summary>Null until it is looked for.</summary>
        internal string? Database;
    }

    // The game's tables lie in one folder for each language.

    public static string dbLocale
    {
        get
        {
            if (!s_asksForLocale || s_dbLocale != "" || dbLocaleTagLazyInitializer == null) return s_dbLocale;
            s_asksForLocale = false;   // whoever answers may ask for it himself
            s_dbLocale = Utils.PRCall(dbLocaleTagLazyInitializer, "") ?? "";
            s_asksForLocale = s_dbLocale == "";
            if (s_asksForLocale) return "";
            ForgetDatabaseFolders();
            using var yellow = UDebug.ChangeColor(ColorIndex.Yellow);
            UDebug.Print("Lazy initialize DBLocal: '{0}'", s_dbLocale);
            return s_dbLocale;
        }
        set
        {
            s_asksForLocale = false;
            if (value == s_dbLocale) return;
            s_dbLocale = value ?? "";
            ForgetDatabaseFolders();
        }
    }

    /// <summary>Takes the place of a language without a folder.</summary>
    public static string dbLocaleFallback
    {
        get => s_dbLocaleFallback;
        set
        {
            if (value == s_dbLocaleFallback) return;
            s_dbLocaleFallback = value ?? "";
            ForgetDatabaseFolders();
        }
    }

    public static string LUA_DATABASE_ROOT => DatabaseOf(CurrentCode);
    public static string LUA_DATABASE_INSTALLED_ROOT => DatabaseOf(s_installed);

    /// <summary>The folder in a data package. Here the fall-back counts before the language itself.</summary>
    public static string LUA_DATABASE_LOCAL_ROOT => GetPackedDatabaseFolder(dbLocaleFallback != "" ? dbLocaleFallback : dbLocale);

    /// <summary>The folder of one language, whether it is there or not.</summary>
    public static string GetDatabaseFolder(string locale, bool isInstalled) =>
        StringUtils.CombinePath($"{(isInstalled ? s_installed : CurrentCode).Root}/{DatabaseName}", locale);

    /// <summary>The same in a data package.</summary>
    public static string GetPackedDatabaseFolder(string locale) => StringUtils.CombinePath(DatabaseName, locale);

    static string DatabaseOf(Layout tree)
    {
        string locale = dbLocale;   // a language that is new to it makes the tree forget its folder
        return tree.Database ??= FindDatabase($"{tree.Root}/{DatabaseName}", locale);
    }

    static string FindDatabase(string root, string locale)
    {
        if (locale == "") return root;
        string folder = $"{root}/{locale}", fallback = $"{root}/{dbLocaleFallback}";
        if (Directory.Exists(folder) || dbLocaleFallback == "" || dbLocaleFallback == locale || !Directory.Exists(fallback)) return folder;
        ULogFile.Shared.instance.Log("Database for locale '{0}' does not exists, fallback to: '{1}'", locale, dbLocaleFallback);
        return fallback;
    }

    static void ForgetDatabaseFolders() => s_installed.Database = s_copy.Database = null;

    // Folders of the project that the game was made in: a built game has none.

    public static string GetProjectRootPath() => "";
    public static string GetProjectEngineTempPath() => "";
    public static string GetProjectEngineRootPath() => "";
    public static string GetProjectEngineDataPath() => "";
    public static string GetProjectRootName() => "";
    public static string GetProjectEngineRootName() => "";
    public static string GetBuildProjectPath() => "";
    public static string GetRemoteProjectPath() => "";
    public static string GetMainProjectPath() => "";

    public static bool IsBuildProject() => false;
    public static bool IsRemoteProject() => false;
    public static bool IsSourceCodeProject() => false;
    public static bool IsMainProject() => true;

    /// <summary>The name without "_build" at its end, then without "_remote".</summary>
    public static string RemoveProjectNameTag(string name) => RemoveEnd(RemoveEnd(name, BuildProject_NameTag), RemoteProject_NameTag);

    static string RemoveEnd(string name, string end) => name.EndsWith(end, StringComparison.Ordinal) ? name[..^end.Length] : name;
}
