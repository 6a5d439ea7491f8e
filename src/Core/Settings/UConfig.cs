using System.Collections.Generic;
using Engine;
using Morvek.Base;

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

    static UConfig? _instance;

    /// <summary>In the order of the keys.</summary>
    [Stored] List<Value> m_values = [];
    /// <summary>Grows with every setting that comes or goes.</summary>
    int m_valuesVersion;
    string m_srcFilePath = "";

    readonly Dictionary<string, Value> m_valuesCache = [];
    int m_valuesCacheVersion = int.MinValue;

    /// <summary>The one of a scene, or else a new one. Null only while the game is being taken down.</summary>
    public static UConfig? sharedInstance
    {
        get
        {
            if (_instance != null || Application.isUnloading) return _instance;
            _instance = FindObjectOfType<UConfig>();
            if (_instance == null) _instance = new GameObject().AddComponent<UConfig>();
            _instance.Settle();
            return _instance;
        }
    }

    public int version => m_valuesVersion;
    public List<Value> values => m_values;

    /// <summary>The file that the settings were loaded from, "" when they come from elsewhere.</summary>
    public string srcPath => m_srcFilePath;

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
        if (Find(key, out _) is not { } value) return false;
        value.desc = desc;
        return true;
    }

    public void Clear()
    {
        m_values.Clear();
        m_valuesVersion++;
        RefreshCache();
    }

    public void RemoveAt(int index)
    {
        m_values.RemoveAt(index);
        m_valuesVersion++;
    }

    /// <summary>Drops what the values still hold from the time when they were of another kind.</summary>
    public void Optimize()
    {
        foreach (Value value in m_values) value.Optimize();
    }

    /// <summary>The emptied setting of that name, which keeps its place and description, or a new one.</summary>
    Value Place(string key, Value.Type type)
    {
        Value? value = Find(key, out int index);
        if (value == null)
        {
            m_values.Insert(index, value = new Value(key));
            m_valuesVersion++;
        }
        value.Clear();
        value._type = type;
        return value;
    }
}
