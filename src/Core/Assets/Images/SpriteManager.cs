using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Knows in which picture each sprite lies, by the picture's path or by the name of a group of pictures. There are two banks, plain pictures and
/// atlases; languages may bring others that are asked first.
/// </summary>
public sealed class SpriteManager : Singleton<SpriteManager>
{
    const int Plain = 0, Atlas = 1;

    /// <summary>Variants whose names begin otherwise are not read.</summary>
    public static string variantGroup = "";

    const string PlainFile = "SpriteDatabase.json", AtlasFile = "AtlasSpriteDatabase.json";

    readonly LocalizedBank[] _banks = [new(PlainFile, Plain), new(AtlasFile, Atlas)];
    readonly Dictionary<SpriteKey, int> _refCounts = [];

    /// <summary>Whether groups are looked up in the atlases only.</summary>
    public static bool atlasSpriteEnabled { get; set; }

    /// <summary>Where one sprite is.</summary>
    public readonly record struct SpriteKey(string assetPath, string name, int bankType, string patchName) : IComparable<SpriteKey>
    {
        public static readonly SpriteKey Empty = new("", "", Plain, "");

        public bool isEmpty => string.IsNullOrEmpty(name) && string.IsNullOrEmpty(assetPath);

        /// <summary>Counts a user of the sprite. Gives the number of users, or -1 for an unknown sprite.</summary>
        public int AddRef(EngineObject sprite) => sharedInstance?.Sprite_AddRef(this) ?? -1;
        public int Release() => valid ? sharedInstance!.Sprite_Release(this) : -1;

        public int CompareTo(SpriteKey other)
        {
            int order = bankType.CompareTo(other.bankType);
            if (order == 0) order = string.CompareOrdinal(patchName, other.patchName);
            if (order == 0) order = string.CompareOrdinal(assetPath, other.assetPath);
            return order != 0 ? order : string.CompareOrdinal(name, other.name);
        }

        public override string ToString() => $"{(bankType != Plain ? "atlassprite" : "sprite")}[{assetPath}:{name}-{patchName}]";
    }

    public static string GetSpriteDatabaseCfgFullPath() => $"{ProjectPath.GetAssetRoot()}/{PlainFile}";
    public static string GetAtlasSpriteDatabaseCfgFullPath() => $"{ProjectPath.GetAssetRoot()}/{AtlasFile}";

    /// <summary>Reads the banks anew, and uses those of the present language.</summary>
    public void Reload()
    {
        foreach (LocalizedBank bank in _banks) bank.Reload();
        UseVariant(GlobalStatus.curAssetVariant, "");
    }

    /// <param name="assetPathOrGroupName">A picture's path, or "@" with the name of a group.</param>
    /// <param name="bankId">1 for atlases only, 0 for plain pictures first, -1 for the banks that are enabled.</param>
    public SpriteKey GetSprite(ReadOnlySpan<char> name, ReadOnlySpan<char> assetPathOrGroupName, int bankId, string? patchName = null)
    {
        if (name.IsEmpty) return SpriteKey.Empty;
        if (assetPathOrGroupName.Length > 1 && assetPathOrGroupName[0] == '@') return FindSpriteFromGroup(name, assetPathOrGroupName[1..]);
        bool onlyAtlases = bankId == Atlas || atlasSpriteEnabled && bankId != Plain;
        for (int i = onlyAtlases ? Atlas : Plain; i <= Atlas; i++)
        {
            SpriteKey found = _banks[i].Find(name, assetPathOrGroupName, patchName);
            if (!found.isEmpty) return found;
        }
        return SpriteKey.Empty;
    }

    public SpriteKey FindSpriteFromGroup(ReadOnlySpan<char> name, ReadOnlySpan<char> groupName)
    {
        for (int i = atlasSpriteEnabled ? Atlas : Plain; i <= Atlas; i++)
        {
            SpriteKey found = _banks[i].FindInGroup(name, groupName);
            if (!found.isEmpty) return found;
        }
        return SpriteKey.Empty;
    }

    public int Sprite_AddRef(SpriteKey key)
    {
        key = Resolve(key);
        return key.isEmpty ? -1 : _refCounts[key] = _refCounts.GetValueOrDefault(key) + 1;
    }

    public int Sprite_Release(SpriteKey key)
    {
        // A reference is released under the key that it was counted under, whatever the language is by now.
        if (!_refCounts.ContainsKey(key)) key = Resolve(key);
        if (key.isEmpty) return -1;
        int count = Math.Max(0, _refCounts.GetValueOrDefault(key) - 1);
        if (count == 0) _refCounts.Remove(key);
        else _refCounts[key] = count;
        return count;
    }

    /// <summary>Forgets the pictures of a bank that are not there, and the groups that have none left.</summary>
    /// <param name="report">Says which, as errors or not.</param>
    public void ValidateAssets(int bankId, bool report, bool asError, List<string>? whiteList = null) =>
        _banks[bankId == Plain ? Plain : Atlas].Validate(report ? asError ? ULogFile.Shared.instance.LogError : ULogFile.Shared.instance.Log : null, whiteList);

    protected override void OnInitialize()
    {
        GlobalStatus.onAssetVariantChanged += UseVariant;
        Reload();
    }

    /// <summary>Logs sprites whose references were never released.</summary>
    protected override void OnUninitialize()
    {
        GlobalStatus.onAssetVariantChanged -= UseVariant;
        if (_refCounts.Count == 0) return;
        var report = new StringBuilder("检测到没有正确释放的Sprite:").AppendLine();
        foreach ((SpriteKey key, int count) in _refCounts) report.AppendLine($"{key}, ref = {count}");
        ULogFile.Shared.instance.LogError(report.ToString());
        _refCounts.Clear();
    }

    void UseVariant(string variant, string old)
    {
        foreach (LocalizedBank bank in _banks) bank.UseVariant(variant);
    }

    /// <summary>A sprite may have moved to another language's picture meanwhile.</summary>
    SpriteKey Resolve(SpriteKey key) => GetSprite(key.name, key.assetPath, key.bankType, key.patchName);

    /// <summary>A sprite bank together with its variants for other languages.</summary>
    sealed class LocalizedBank(string file, int type)
    {
        readonly Dictionary<string, SpriteBank> _patches = [];
        SpriteBank _main = SpriteBank.None;
        SpriteBank? _patch;

        public void Reload()
        {
            using JsonNode.PoolScope pool = JsonNode.UsePool();
            if (ReadObject(file) is { } main)
            {
                _main = new SpriteBank(main, file, "");
                main.Release();
            }
            else ULogFile.Shared.instance.Log("SpriteManager reload failed! '{0}' file does not exist.", file);
            _patches.Clear();
            if (ReadObject(file.Replace(".json", "_LocalizedPatch.json")) is not { } patches) return;
            for (int i = 0; i < patches.Count; i++)
            {
                string variant = patches.Names[i];
                if (variant.StartsWith(variantGroup, StringComparison.Ordinal) && patches.Children[i].IsObject)
                    _patches[variant] = new SpriteBank(patches.Children[i], file, variant);
            }
            patches.Release();
        }

        public void UseVariant(string variant) => _patch = _patches.GetValueOrDefault(variant);

        public SpriteKey Find(ReadOnlySpan<char> name, ReadOnlySpan<char> path, string? patchName)
        {
            SpriteBank? patch = !string.IsNullOrEmpty(patchName) && _patches.TryGetValue(patchName, out SpriteBank? asked) ? asked : _patch;
            SpriteKey found = patch?.Find(name, path, type) ?? SpriteKey.Empty;
            return found.isEmpty ? _main.Find(name, path, type) : found;
        }

        public SpriteKey FindInGroup(ReadOnlySpan<char> name, ReadOnlySpan<char> group)
        {
            SpriteKey found = _patch?.FindInGroup(name, group, type) ?? SpriteKey.Empty;
            return found.isEmpty ? _main.FindInGroup(name, group, type) : found;
        }

        public void Validate(Action<string>? report, List<string>? whiteList)
        {
            _main.Validate(report, whiteList);
            foreach (SpriteBank patch in _patches.Values) patch.Validate(report, whiteList);
        }

        static JsonNode? ReadObject(string file)
        {
            bool isBuiltin = false;
            string text = StreamingAssetsLoader.LoadText(file, ref isBuiltin, fileIsMandatory: false);
            if (text.Length == 0) return null;
            if (JsonNode.TryParse(text, out JsonNode? json, out string error) && json.IsObject) return json;
            ULogFile.Shared.instance.LogError("'{0}' cannot be read: {1}", file, error);
            return null;
        }
    }
}
