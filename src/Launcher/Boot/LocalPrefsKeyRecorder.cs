/*
 * Keeps a sorted list of preference keys beside the engine's store. SetupLocalPrefs installs hooks
 * that first update this list and then pass the call on to PlayerPrefs. The list is read from the
 * key file at first use, changed in memory, and written back by Save only when something changed.
 * OldCaches walks it to delete the keys with the removable prefix.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Remembers every key that was written to the preferences, which cannot list them.</summary>
static class LocalPrefsKeyRecorder
{
    internal const string PlayerPrefsKeysFileName = "^o^";

    /// <summary>Keys that begin so go with the caches.</summary>
    internal const string RemoveableKeyPrefix = "^-^";

    static List<string>? s_playerPrefsKeys;
    static int s_playerPrefsKeysDirty;

    static string KeyFile => StringUtils.CombinePath(ProjectPath.persistentDataPath, PlayerPrefsKeysFileName);

    internal static bool dirty => s_playerPrefsKeysDirty > 0;

    /// <summary>Writing goes through to the engine's store, and each key is noted on the way.</summary>
    internal static void SetupLocalPrefs() => LocalPrefs.hooks = new LocalPrefs.Hooks
    {
        DeleteAll = static () =>
        {
            DeleteAll();
            PlayerPrefs.DeleteAll();
        },
        Save = static () =>
        {
            Save();
            PlayerPrefs.Save();
        },
        DeleteKey = static key =>
        {
            DeleteKey(key);
            PlayerPrefs.DeleteKey(key);
        },
        SetInt = static (key, value) =>
        {
            RecordKey(key);
            PlayerPrefs.SetInt(key, value);
        },
        SetFloat = static (key, value) =>
        {
            RecordKey(key);
            PlayerPrefs.SetFloat(key, value);
        },
        SetString = static (key, value) =>
        {
            RecordKey(key);
            PlayerPrefs.SetString(key, value);
        },
    };

    /// <summary>In ascending order.</summary>
    internal static List<string> GetPlayerPrefsKeys()
    {
        // The caller gets the live list, not a copy, so a loop that deletes keys must walk a copy.
        if (s_playerPrefsKeys != null) return s_playerPrefsKeys;
        // The set drops duplicates and sorts by ordinal value, the order that both binary searches
        // rely on.
        var keys = new SortedSet<string>(StringComparer.Ordinal);
        try
        {
            if (File.Exists(KeyFile)) keys.UnionWith(File.ReadLines(KeyFile).Select(FromLine));
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        keys.Remove("");
        s_playerPrefsKeysDirty = 0;
        return s_playerPrefsKeys = [.. keys];
    }

    internal static void RecordKey(string key)
    {
        if (string.IsNullOrEmpty(key)) return;
        int place = GetPlayerPrefsKeys().BinarySearch(key, StringComparer.Ordinal);
        if (place >= 0) return;
        // For a missing key the search gives the complement of its place: with a and c listed, b
        // gives -2, and ~(-2) inserts it at 1.
        s_playerPrefsKeys!.Insert(~place, key);
        s_playerPrefsKeysDirty++;
    }

    internal static void DeleteKey(string key)
    {
        int place = string.IsNullOrEmpty(key) ? -1 : GetPlayerPrefsKeys().BinarySearch(key, StringComparer.Ordinal);
        if (place < 0) return;
        s_playerPrefsKeys!.RemoveAt(place);
        s_playerPrefsKeysDirty++;
    }

    internal static void DeleteAll()
    {
        // The file is not read first, since its keys are dropped anyway; the raised count makes
        // the next Save delete it.
        s_playerPrefsKeys = [];
        s_playerPrefsKeysDirty++;
    }

    /// <summary>A failed save is tried again with the next one.</summary>
    internal static void Save()
    {
        if (!dirty) return;
        try
        {
            if (s_playerPrefsKeys is { Count: > 0 } keys)
                FileUtils.MakeFile(KeyFile, overwrite: true, unfinished => File.WriteAllLines(unfinished, keys.Select(ToLine)));
            else File.Delete(KeyFile);
            s_playerPrefsKeysDirty = 0;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    /// <summary>
    /// Keeps a key on one line. Backslashes are doubled first; done last, this would also double
    /// those that the line-break escapes add.
    /// </summary>
    internal static string ToLine(string key) => key.Replace(@"\", @"\\").Replace("\n", @"\n").Replace("\r", @"\r");

    /// <summary>
    /// Doubled backslashes are parked as NUL first. Otherwise a key with a real backslash before an
    /// n, stored as \\n, would come back with a line break.
    /// </summary>
    internal static string FromLine(string line) => line.Replace(@"\\", "\0").Replace(@"\n", "\n").Replace(@"\r", "\r").Replace('\0', '\\');
}
