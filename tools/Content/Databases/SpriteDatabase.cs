using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using System.Text.RegularExpressions;
using Engine;

namespace Content;

/// <summary>
/// In which picture each sprite lies. Pictures that were joined into an atlas have a list of their own, by the names of their groups too; those of one
/// language are listed apart, so that only its players get them.
/// </summary>
sealed partial class SpriteDatabase
{
    readonly List<string> _paths = [];
    readonly List<Dictionary<string, object>> _sprites = [];
    readonly Dictionary<string, Dictionary<string, int>> _groups = [];

    SpriteDatabase(IEnumerable<PackedAsset> pictures, SourceTree? tree = null)
    {
        foreach (PackedAsset picture in pictures)
        {
            // Readers know an atlas of many sprites only as a group of sheets, also when it has but one.
            if (tree != null) AddToGroup(picture, tree);
            _paths.Add(picture.Entry.Path);
            _sprites.Add(picture.Entry.Parts.Distinct().ToDictionary(static sprite => sprite, static _ => (object)new { }));
        }
    }

    internal static void AddTo(Package package, BundleSet bundles, SourceTree tree)
    {
        ILookup<bool, PackedAsset> pictures = bundles.All.SelectMany(static bundle => bundle.Assets)
            .Where(static asset => asset.Entry is { Type: nameof(Texture2D), Parts.Count: > 0 }).ToLookup(picture => GroupOf(picture, tree) != null);
        package.Add("SpriteDatabase.json", Write(new SpriteDatabase(pictures[false]).Content));
        ILookup<string, PackedAsset> atlases = pictures[true].ToLookup(static picture => LanguageFolder().Match(picture.Entry.Path).Value);
        package.Add("AtlasSpriteDatabase.json", Write(new SpriteDatabase(atlases[""], tree).Content));
        var localized = atlases.Where(static language => language.Key != "")
            .ToDictionary(static language => language.Key, language => new SpriteDatabase(language, tree).Content);
        if (localized.Count > 0) package.Add("AtlasSpriteDatabase_LocalizedPatch.json", Write(localized));
    }

    object Content => new { sheetPath2Index = _paths, sheetName2Index = _groups, sheetsDataList = _sprites };

    static byte[] Write(object content) => JsonSerializer.SerializeToUtf8Bytes(content);

    static string? GroupOf(PackedAsset picture, SourceTree tree) =>
        tree.Find(picture.Entry.Id)?.Sidecar.AtlasFolder is { } folder ? Path.GetFileName(folder) : null;

    /// <summary>Atlases whose folders have the same name are one group: there a sprite is found by its name alone.</summary>
    void AddToGroup(PackedAsset picture, SourceTree tree)
    {
        (string path, string group) = (picture.Entry.Path, GroupOf(picture, tree)!);
        if (!_groups.TryGetValue(group, out Dictionary<string, int>? sheets)) _groups[group] = sheets = [];
        foreach (int other in sheets.Values)
        {
            if (picture.Entry.Parts.FirstOrDefault(_sprites[other].ContainsKey) is { } sprite)
                throw new ContentException(tree.Find(picture.Entry.Id)!.SidecarFile, 1, $"the group '{group}' has a sprite '{sprite}' in '{_paths[other]}' too");
        }
        string name = Path.GetFileNameWithoutExtension(path);
        sheets.Add(sheets.ContainsKey(name) ? path : name, _paths.Count);
    }

    [GeneratedRegex(@"(?<=/)Localized/\w+/\w+(?=/)")]
    private static partial Regex LanguageFolder();
}
