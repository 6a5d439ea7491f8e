/*
 * Replaces the settings of UConfig with those in the text of a Lua table. LoadFromFile puts an
 * empty list in place, gets the text from ReadText, turns it into a table in the shared Lua state
 * and hands that to Read, which stores the listed keys through SetValue. The former list is kept
 * aside and comes back after an exception. Once a Lua state is found, each way out restores the
 * Lua stack and refreshes the search cache.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

// The file is the text of one Lua table: the settings, a table with the kind of each, and one with descriptions.
partial class UConfig
{
    /// <summary>
    /// Takes the settings from the file below the root, or else from the installed package, in place of the present ones. False: there
    /// is no such table, and there are no settings now; an error in it brings the former ones back.
    /// </summary>
    public bool LoadFromFile(string path, string? root)
    {
        LuaStartup.Ensure();
        if (LuaDatabase.sharedInstance is not { } database)
        {
            ULogFile.sharedInstance.LogError("The settings stay as they are: without a Lua state '{0}' cannot be read.", path);
            return false;
        }
        int top = database.GetLuaTop();
        List<Value> former = m_values;
        // Read fills this new list, so the former one stays untouched and can be put back whole.
        Replace([]);
        try
        {
            string text = ReadText(path, root ?? "", out string file);
            using LuaTable? table = database.DeserializeTable(text);
            if (table == null) return false;
            m_srcFilePath = file;
            using LuaTinker.Table settings = table.ToStackTable();
            Read(settings);
            return true;
        }
        catch (Exception e)
        {
            former.TrimExcess();
            Replace(former);
            ULogFile.sharedInstance.LogException(e);
            return false;
        }
        finally
        {
            // The using variables above are disposed before this runs. Resetting the top then
            // drops whatever else was left on the stack, also after an exception.
            database.SetLuaTop(top);
            RefreshCache();
        }
    }

    void Replace(List<Value> values)
    {
        (m_values, m_srcFilePath) = (values, "");
        // The cache still holds the former values; the new number makes the next RefreshCache
        // rebuild it.
        m_valuesVersion++;
    }

    /// <summary>The file is "" for text from the package.</summary>
    static string ReadText(string path, string root, out string file)
    {
        file = root == "" ? path : $"{root}/{path}";
        if (File.Exists(file))
        {
            ULogFile.sharedInstance.Log("UConfig.LoadFromFile: {0}", file);
            return File.ReadAllText(file);
        }
        file = "";
        // With the root "Assets", "Assets/UConfig.lua" becomes "UConfig.lua". Min keeps the slice
        // in range when the path is just the root, which gives "".
        string inPackage = root != "" && path.StartsWith(root, StringComparison.Ordinal) ? path[Math.Min(root.Length + 1, path.Length)..] : path;
        bool isInstalled = true;
        string text = StreamingAssetsLoader.LoadText(inPackage, ref isInstalled, fileIsMandatory: false);
        if (text != "") ULogFile.sharedInstance.Log("UConfig.LoadFromPackage: {0}", inPackage);
        return text;
    }

    void Read(LuaTinker.Table settings)
    {
        var types = new List<(string Key, Value.Type Type)>();
        var descriptions = new Dictionary<string, string>();
        ForEach(settings, TypeListTag, (L, key) => types.Add((key, (Value.Type)lua_tointeger(L, -1))));
        ForEach(settings, DescListTag, (L, key) => descriptions[key] = lua_tostring(L, -1));
        // Only keys in the type list become settings. A number outside Value.Type matches no case,
        // so nothing is stored for it.
        foreach ((string key, Value.Type type) in types)
        {
            switch (type)
            {
                case Value.Type.Boolean: SetValue(key, settings.Get<bool>(key)); break;
                case Value.Type.Int: SetValue(key, settings.Get<int>(key)); break;
                case Value.Type.Float: SetValue(key, settings.Get<float>(key)); break;
                case Value.Type.String: SetValue(key, settings.Get<string>(key)); break;
                case Value.Type.Curve: SetValue(key, LoadCurveFromLuaTable(settings, key)); break;
            }
            // Comes after SetValue, since SetValueDesc refuses a key that has no setting yet.
            if (descriptions.TryGetValue(key, out string? description)) SetValueDesc(key, description);
        }
    }

    static void ForEach(LuaTinker.Table settings, string list, Action<nint, string> body)
    {
        // The walk gets the state but not the table, so it relies on GetSubTable having run just
        // before. Without the list, the body is not called.
        if (settings.GetSubTable(list) != LuaTinker.Table.Empty) LuaDatabase.LuaTable_sForEach(settings.L, body);
    }

    /// <summary>Null for what is no table.</summary>
    static AnimationCurve? LoadCurveFromLuaTable(LuaTinker.Table table, string key)
    {
        using LuaTinker.Table fields = table.GetSubTable(key);
        if (fields == LuaTinker.Table.Empty) return null;
        var curve = new AnimationCurve
        {
            preWrapMode = fields.Get<WrapMode>("preWrapMode"),
            postWrapMode = fields.Get<WrapMode>("postWrapMode"),
        };
        using LuaTinker.Table keys = fields.GetSubTable("keys");
        var frames = new Keyframe[keys.Length];
        for (int i = 0; i < frames.Length; i++)
        {
            using LuaTable? numbers = keys.ArrayGet<LuaTable>(i);
            using LuaTinker.Table frame = numbers?.ToStackTable() ?? default;
            // A row that is no table leaves a default Keyframe in its place, so later rows keep
            // their index.
            if (frame == LuaTinker.Table.Empty) continue;
            // The tangent mode sits in the middle of a row: 0.5, 1, 0, 2, 3 gives Keyframe(0.5, 1,
            // 2, 3) with tangentMode 0.
            frames[i] = new Keyframe(frame.ArrayGet<float>(0), frame.ArrayGet<float>(1), frame.ArrayGet<float>(3), frame.ArrayGet<float>(4))
            {
                tangentMode = frame.ArrayGet<int>(2),
            };
        }
        curve.keys = frames;
        return curve;
    }
}
