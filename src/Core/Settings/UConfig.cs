using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

/// <summary>
/// Settings by name, each a flag, a number, a text or a curve, that can be read as any of these. They come with the component from a
/// scene, from the file UConfig.lua, or from code. Main thread only.
/// </summary>
public sealed partial class UConfig : Behaviour
{
    public const string TypeListTag = "__type_list__", DescListTag = "__desc_list__";

    public static bool EditorAutoLoad = true;

    /// <summary>Stands for a curve that is not there.</summary>
    public static readonly AnimationCurve DefaultCurve = new(new Keyframe(0, 0), new Keyframe(1, 1));

    static UConfig? s_instance;

    /// <summary>In the order of the keys, unless a scene has them in another one.</summary>
    [Stored] List<Value> m_values = [];
    /// <summary>Rises with every setting that is added or removed.</summary>
    int _valuesVersion;
    string _srcFilePath = "";

    readonly Dictionary<string, Value> _valuesCache = [];
    int _valuesCacheVersion = int.MinValue;

    /// <summary>The one of a scene, or else a new one. Null only while the game is being taken down.</summary>
    public static UConfig? sharedInstance
    {
        get
        {
            if (s_instance != null || Application.isUnloading) return s_instance;
            s_instance = FindObjectOfType<UConfig>();
            if (s_instance == null) s_instance = new GameObject().AddComponent<UConfig>();
            s_instance.Settle();
            return s_instance;
        }
    }

    public int version => _valuesVersion;
    public List<Value> values => m_values;

    /// <summary>The file that the settings were loaded from, "" when they come from elsewhere.</summary>
    public string srcPath => _srcFilePath;

    void Settle()
    {
        gameObject.name = $"[{nameof(UConfig)}]";
        if (Application.isPlaying) transform.SetParent(Root.root);
        string wanted = transform.parent == null && !Application.isPlaying ? "EditorOnly" : "Untagged";
        if (!CompareTag(wanted)) tag = wanted;
        if (Application.isEditor && EditorAutoLoad) LoadFromFile("UConfig.lua", ProjectPath.GetAssetRoot());
    }

    public bool Contains(string key) => Find(key) != null;
    public bool Contains(string key, Value.Type type) => Find(key)?.type == type;

    public int GetValue(string key, int defaultVal) => Find(key)?.ToInt(defaultVal) ?? defaultVal;
    public float GetValue(string key, float defaultVal) => Find(key)?.ToFloat(defaultVal) ?? defaultVal;
    public bool GetValue(string key, bool defaultVal) => Find(key)?.ToBoolean(defaultVal) ?? defaultVal;
    public string GetValue(string key, string? defaultVal) => (Find(key) is { } value ? value.ToText(defaultVal) : defaultVal) ?? "";

    public AnimationCurve GetValue(string key, AnimationCurve? defaultVal) =>
        (Find(key) is { type: Value.Type.Curve } value ? value.curve : defaultVal) ?? DefaultCurve;

    public void SetValue(string key, int value) => Place(key, Value.Type.Int)._ival = value;
    public void SetValue(string key, float value) => Place(key, Value.Type.Float)._fval = value;
    public void SetValue(string key, bool value) => Place(key, Value.Type.Boolean)._bval = value;
    public void SetValue(string key, string? value) => Place(key, Value.Type.String)._sval = value ?? "";
    public void SetValue(string key, AnimationCurve? value) => Place(key, Value.Type.Curve)._curve = value;

    /// <summary>False: there is no such setting.</summary>
    public bool SetValueDesc(string key, string? desc)
    {
        if (Find(key) is not { } value) return false;
        value.desc = desc;
        return true;
    }

    public void Clear()
    {
        m_values.Clear();
        _valuesVersion++;
        RefreshCache();
    }

    public void RemoveAt(int index)
    {
        m_values.RemoveAt(index);
        _valuesVersion++;
    }

    /// <summary>Clears data that the values still hold from an earlier kind.</summary>
    public void Optimize()
    {
        foreach (Value value in m_values) value.Optimize();
    }

    /// <summary>The emptied setting of that name, which keeps its place and description, or a new one.</summary>
    Value Place(string key, Value.Type type)
    {
        Value? value = Find(key);
        if (value == null)
        {
            // First, as it refuses a missing key.
            _valuesCache[key] = value = new Value(key);
            m_values.Insert(LowerBound(key), value);
            _valuesCacheVersion = ++_valuesVersion;
        }
        value.Clear();
        value._type = type;
        return value;
    }

    /// <summary>The index of the first key that is not sorted before this one.</summary>
    int LowerBound(string key)
    {
        int first = 0;
        for (int count = m_values.Count; count > 0;)
        {
            int half = count / 2;
            if (string.CompareOrdinal(m_values[first + half].key, key) < 0)
            {
                first += half + 1;
                count -= half + 1;
            }
            else count = half;
        }
        return first;
    }

    Value? Find(string? key)
    {
        if (key == null) return null;
        RefreshCache();
        return _valuesCache.GetValueOrDefault(key);
    }

    void RefreshCache()
    {
        if (_valuesCacheVersion == _valuesVersion) return;
        _valuesCache.Clear();
        try
        {
            foreach (Value value in m_values) _valuesCache[value.key] = value;
            _valuesCacheVersion = _valuesVersion;
        }
        catch (Exception e)
        {
            // The next search tries again.
            ULogFile.Shared.instance.LogException(e);
        }
    }

    // The file is the text of one Lua table: the settings, a table with the kind of each, and one with descriptions.

    /// <summary>
    /// Takes the settings from the file below the root, or else from the installed package, in place of the present ones. False: there
    /// is no such table, and there are no settings now; an error in it brings the former ones back.
    /// </summary>
    public bool LoadFromFile(string path, string? root)
    {
        LuaStartup.Ensure();
        if (LuaDatabase.sharedInstance is not { } database)
        {
            ULogFile.Shared.instance.LogError("The settings stay as they are: without a Lua state '{0}' cannot be read.", path);
            return false;
        }
        int top = database.GetLuaTop();
        List<Value> former = m_values;
        Replace([]);
        try
        {
            string text = ReadText(path, root ?? "", out string file);
            using LuaTable? table = database.DeserializeTable(text);
            if (table == null)
            {
                if (text != "") ULogFile.Shared.instance.LogError("There are no settings: '{0}' is not the text of one table.", path);
                return false;
            }
            _srcFilePath = file;
            using LuaTinker.Table settings = table.ToStackTable();
            Read(settings);
            return true;
        }
        catch (Exception e)
        {
            former.TrimExcess();
            Replace(former);
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
        finally
        {
            database.SetLuaTop(top);
            RefreshCache();
        }
    }

    /// <summary>The same, but settings that the file does not have stay as they are, such as those of a scene.</summary>
    public bool AddFromFile(string path, string? root)
    {
        List<Value> former = m_values;
        bool isLoaded = LoadFromFile(path, root);
        // Nothing was read, or an error brought them back.
        if (m_values == former) return isLoaded;
        foreach (Value value in former)
        {
            if (Contains(value.key)) continue;
            m_values.Insert(LowerBound(value.key), value);
            _valuesVersion++;
        }
        return isLoaded;
    }

    void Replace(List<Value> values)
    {
        (m_values, _srcFilePath) = (values, "");
        _valuesVersion++;
    }

    /// <summary>The file is "" for text from the package.</summary>
    static string ReadText(string path, string root, out string file)
    {
        file = root == "" ? path : $"{root}/{path}";
        if (File.Exists(file))
        {
            ULogFile.Shared.instance.Log("UConfig.LoadFromFile: {0}", file);
            return File.ReadAllText(file);
        }
        file = "";
        string inPackage = root != "" && path.StartsWith(root, StringComparison.Ordinal) ? path[Math.Min(root.Length + 1, path.Length)..] : path;
        bool isInstalled = true;
        string text = StreamingAssetsLoader.LoadText(inPackage, ref isInstalled, fileIsMandatory: false);
        if (text != "") ULogFile.Shared.instance.Log("UConfig.LoadFromPackage: {0}", inPackage);
        return text;
    }

    void Read(LuaTinker.Table settings)
    {
        var types = new List<(string Key, Value.Type Type)>();
        var descriptions = new Dictionary<string, string>();
        ForEach(settings, TypeListTag, (L, key) => types.Add((key, (Value.Type)lua_tointeger(L, -1))));
        ForEach(settings, DescListTag, (L, key) => descriptions[key] = lua_tostring(L, -1));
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
            if (descriptions.TryGetValue(key, out string? description)) SetValueDesc(key, description);
        }
    }

    static void ForEach(LuaTinker.Table settings, string list, Action<nint, string> body)
    {
        if (settings.GetSubTable(list) != LuaTinker.Table.Empty) LuaDatabase.LuaTable_sForEach(settings.L, body);
    }

    /// <summary>Null when the value is no table.</summary>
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
            if (frame == LuaTinker.Table.Empty) continue;
            frames[i] = new Keyframe(frame.ArrayGet<float>(0), frame.ArrayGet<float>(1), frame.ArrayGet<float>(3), frame.ArrayGet<float>(4))
            {
                tangentMode = frame.ArrayGet<int>(2),
            };
        }
        curve.keys = frames;
        return curve;
    }
}
