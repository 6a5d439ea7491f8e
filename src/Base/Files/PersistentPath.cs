using System;
using System.IO;
using Engine;

namespace Morvek.Base;

/// <summary>Finds the folder in which the game keeps its files: the one that the device gives it, else another that can be written to.</summary>
public static class PersistentPath
{
    static string s_packageName = Application.identifier;
    static string s_persistentDataPaths = "";

    public static string persistentDataPath => Application.platform == RuntimePlatform.Android ? SelectPersistentDataPath() : Application.persistentDataPath;

    /// <summary>Whether other programs write there too: then nothing in it may run, unless it is signed.</summary>
    public static bool isShared { get; internal set; }

    public static void SetPackageName(string packageName) => s_packageName = packageName;

    static string SelectPersistentDataPath()
    {
        if (s_persistentDataPaths != "") return s_persistentDataPaths;
        string folder = Application.persistentDataPath;
        if (!IsDirectoryWritable(folder)) folder = PersistentDataPathInternal();
        isShared = folder == "";
        if (isShared) folder = PersistentDataPathExternal();
        UDebug.Print("SelectPersistentDataPath = {0}", folder);
        return s_persistentDataPaths = folder;
    }

    static string PersistentDataPathInternal() =>
        FirstOf(["storage", "emulated", "0", "Android", "data", s_packageName, "files"], ["data", "data", s_packageName, "files"]);

    static string PersistentDataPathExternal() => FirstOf(["storage", "sdcard0"], ["storage", "sdcard1"], ["mnt", "sdcard"]);

    /// <summary>On the simulated phone, which lies in a folder of the real machine: nothing beside that is touched.</summary>
    static string FirstOf(params ReadOnlySpan<string[]> candidates)
    {
        string[] phone = (Path.GetDirectoryName(Application.persistentDataPath) ?? "").Split('/', StringSplitOptions.RemoveEmptyEntries);
        if (phone.Length == 0) return "";
        foreach (string[] components in candidates)
            if (AssemblyPersistentDataPath([.. phone, .. components]) is not "" and var folder) return folder;
        return "";
    }

    /// <summary>The folder, made when only it is missing; "" when it cannot be written to.</summary>
    internal static string AssemblyPersistentDataPath(string[] components)
    {
        string folder = "/" + string.Join('/', components);
        try
        {
            if (!Directory.Exists(Path.GetDirectoryName(folder))) return "";
            Directory.CreateDirectory(folder);
            if (IsDirectoryWritable(folder)) return folder;
            UDebug.Print("persistent data path not writable:{0} ", folder);
        }
        catch (Exception e)
        {
            // The log file is not there yet: it lies in the folder that is looked for.
            Debug.LogException(e);
        }
        return "";
    }

    static bool IsDirectoryWritable(string path)
    {
        if (!Directory.Exists(path)) return false;
        try
        {
            string probe = Path.Combine(path, Path.GetRandomFileName());
            File.WriteAllBytes(probe, []);
            File.Delete(probe);
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }
}
