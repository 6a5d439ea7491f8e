using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>The tags of materials, asked once until a scene goes; and arrays by which a renderer gets its materials without garbage.</summary>
public sealed class MaterialInfoCache : BehaviourSingleton<MaterialInfoCache>
{
    const int LongestShared = 32;

    static readonly Material?[][] s_stackMaterialArray = MakeArrays();

    /// <summary>The tag values of each material, mostly one.</summary>
    readonly Dictionary<Material, TagValues> _tagsCaches = [];

    struct TagValues
    {
        internal string tag, value;
        internal List<(string tag, string value)>? extras;
    }

    /// <summary>The material's own value of the tag, or else that of its shader, or "".</summary>
    public string GetTag(Material? material, string? tag)
    {
        if (material == null || string.IsNullOrEmpty(tag)) return "";
        ref TagValues known = ref CollectionsMarshal.GetValueRefOrNullRef(_tagsCaches, material);
        bool isKnown = !System.Runtime.CompilerServices.Unsafe.IsNullRef(ref known);
        if (isKnown && known.tag == tag) return known.value;
        int extra = isKnown ? FindExtra(known, tag) : -1;
        if (extra >= 0) return known.extras![extra].value;
        string value = material.GetTag(tag, true);
        if (isKnown) (known.extras ??= []).Add((tag, value));
        else _tagsCaches.Add(material, new TagValues { tag = tag, value = value });
        return value;
    }

    /// <summary>An empty value brings the shader's own back.</summary>
    public void SetOverrideTag(Material? material, string? tag, string? value)
    {
        if (material == null || string.IsNullOrEmpty(tag)) return;
        material.SetOverrideTag(tag, value ?? "");
        if (string.IsNullOrEmpty(value)) value = material.GetTag(tag, true);
        ref TagValues known = ref CollectionsMarshal.GetValueRefOrNullRef(_tagsCaches, material);
        if (System.Runtime.CompilerServices.Unsafe.IsNullRef(ref known)) return;
        if (known.tag == tag) known.value = value;
        else if (FindExtra(known, tag) is >= 0 and int extra) known.extras![extra] = (tag, value);
    }

    /// <summary>For copies that are destroyed long before their scene.</summary>
    public static void Forget(Material material)
    {
        if (valid) sharedInstance!._tagsCaches.Remove(material);
    }

    /// <summary>Shared by all callers: to be filled, given to a renderer and cleared, one after another.</summary>
    public static Material?[] GetStackMaterialArray(int size) => size > LongestShared ? new Material?[size] : s_stackMaterialArray[int.Max(size, 0)];

    public static void ClearStackMaterialArray(int size)
    {
        if (size is >= 0 and <= LongestShared) System.Array.Clear(s_stackMaterialArray[size]);
    }

    protected override void OnInitialize()
    {
        base.OnInitialize();
        SceneManager.sceneUnloaded += OnSceneUnloaded;
    }

    protected override void OnUninitialize()
    {
        SceneManager.sceneUnloaded -= OnSceneUnloaded;
        base.OnUninitialize();
    }

    void OnSceneUnloaded(Scene scene)
    {
        if (_tagsCaches.Count == 0) return;
        ULogFile.Shared.instance.Log("Clear material tag cache. size = {0}", _tagsCaches.Count);
        _tagsCaches.Clear();
    }

    static int FindExtra(in TagValues known, string tag)
    {
        for (int i = 0; i < known.extras?.Count; i++)
        {
            if (known.extras[i].tag == tag) return i;
        }
        return -1;
    }

    static Material?[][] MakeArrays()
    {
        var arrays = new Material?[LongestShared + 1][];
        for (int i = 0; i < arrays.Length; i++) arrays[i] = new Material?[i];
        return arrays;
    }
}
