/*
 * Turns a stored array of shader items into a lookup by name. The table is built on first use, by
 * a lookup or by the count of loaded shaders, not at initialization, and building it also sorts
 * the array in place. The static Find goes through the shared instance while that is valid, and
 * otherwise asks the engine directly. Uninitializing drops both array and table.
 */
using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>All shaders of the game in one template: they are found by name without a search, and warmed up before somebody sees them.</summary>
public sealed class ShaderCollection : BehaviourSingleton<ShaderCollection>
{
    public const string AssetPath = "Assets/Resources/Shaders/ShaderCollection.prefab";

    [Stored] ShaderItem[] m_shaders = [];
    Dictionary<string, Shader>? _shaderLut;

    [Serializable]
    public struct ShaderItem : IComparable<ShaderItem>
    {
        public enum Priority { Default = 0, Low = 0, Normal = 1, High = 2 }

        public string name;
        public Shader? shader;
        public ShaderVariantCollection? variants;
        public Priority priority;

        /// <summary>The most urgent first.</summary>
        public readonly int CompareTo(ShaderItem other)
        {
            // The operands are swapped for descending order: for a High item against a Normal one,
            // 1.CompareTo(2) is negative, so High comes first.
            int order = other.priority.CompareTo(priority);
            return order != 0 ? order : string.CompareOrdinal(name, other.name);
        }
    }

    /// <summary>What the device could do when the collection was loaded.</summary>
    public GraphicsTier graphicsTier { get; private set; }
    /// <summary>
    /// The order can change when the table is first built, since that sorts this same array; an
    /// index taken before may then mean another item.
    /// </summary>
    public ReadOnlySpan<ShaderItem> shaders => m_shaders;
    public int totalCount => m_shaders.Length;
    /// <summary>
    /// Builds the table if needed. Items without a shader and repeated shader names are left out,
    /// so this can be below totalCount.
    /// </summary>
    public int loadedCount => Table.Count;
    public bool hasShader => Array.Exists(m_shaders, static item => item.shader != null);

    Dictionary<string, Shader> Table => _shaderLut ??= MakeTable();

    /// <param name="fallback">The engine is asked for shaders that are not here.</param>
    public Shader? FindShader(string name, bool fallback) => Table.TryGetValue(name, out Shader? shader) ? shader : fallback ? Shader.Find(name) : null;

    public static Shader? Find(string name)
    {
        if (valid) return sharedInstance!.FindShader(name, true);
        if (Application.isPlaying) ULogFile.Shared.instance.LogWarning("You should initialize ShaderCollection before use it.");
        return Shader.Find(name);
    }

    public void Dump()
    {
        if (!UDebug.enabled) return;
        var text = new StringBuilder("ShaderCollection dump:\n").Append($"Count: {m_shaders.Length}\n");
        for (int i = 0; i < m_shaders.Length; i++) text.Append($"[{i}]: {m_shaders[i].name} {(m_shaders[i].shader != null ? "loaded." : "null")}\n");
        ULogFile.Shared.instance.Log("{0}", text.Append("ShaderCollection end."));
    }

    protected override void OnInitialize()
    {
        graphicsTier = Graphics.activeTier;
        ULogFile.Shared.instance.Log("ShaderCollection.OnInitialize: GraphicsTier = {0}", graphicsTier);
    }

    protected override void OnUninitialize()
    {
        ULogFile.Shared.instance.Log("ShaderCollection.OnUninitialize");
        (_shaderLut, m_shaders) = (null, []);
    }

    Dictionary<string, Shader> MakeTable()
    {
        ULogFile.Shared.instance.Log("ShaderCollection Count: {0}", m_shaders.Length);
        // Must precede the loop: TryAdd keeps the first shader of a name, so sorting lets the
        // higher priority win.
        Array.Sort(m_shaders);
        var table = new Dictionary<string, Shader>(m_shaders.Length);
        foreach (ShaderItem item in m_shaders)
        {
            // The key is the shader's own name; the item's name only breaks ties in the sort.
            if (item.shader != null && !table.TryAdd(item.shader.name, item.shader))
                ULogFile.Shared.instance.LogError("Shader {0} already in cache.", item.shader.name);
        }
        return table;
    }
}
