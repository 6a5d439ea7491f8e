using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>In which picture each sprite lies. Pictures that were joined into an atlas have a list of their own, by the names of their groups too.</summary>
sealed class SpriteDatabase
{
    readonly List<string> _paths = [];
    readonly List<Dictionary<string, object>> _sprites = [];
    readonly Dictionary<string, Dictionary<string, int>> _groups = [];

    SpriteDatabase(IEnumerable<PackedAsset> pictures, Func<string, string?> groupOf)
    {
        foreach (PackedAsset picture in pictures)
        {
            string path = picture.Entry.Path;
            // Readers know an atlas of many sprites only as a group of sheets, also when it has but one.
            if (groupOf(path) is { } group)
            {
                if (!_groups.TryGetValue(group, out Dictionary<string, int>? sheets)) _groups[group] = sheets = [];
                sheets[Path.GetFileNameWithoutExtension(path)] = _paths.Count;
            }
            _paths.Add(path);
            _sprites.Add(picture.Entry.Parts.Distinct().ToDictionary(static sprite => sprite, static _ => (object)new { }));
        }
    }

    internal static void AddTo(Package package, BundleSet bundles, SourceTree tree)
    {
        var pictures = bundles.All.SelectMany(static bundle => bundle.Assets)
            .Where(static asset => asset.Entry is { Type: nameof(Texture2D), Parts.Count: > 0 }).ToArray();
        string? GroupOf(string path) => tree.Find(path)?.Sidecar.AtlasFolder is { } folder ? Path.GetFileName(folder) : null;
        package.Add("SpriteDatabase.json", new SpriteDatabase(pictures.Where(picture => GroupOf(picture.Entry.Path) == null), GroupOf).Write());
        package.Add("AtlasSpriteDatabase.json", new SpriteDatabase(pictures.Where(picture => GroupOf(picture.Entry.Path) != null), GroupOf).Write());
    }

    byte[] Write() => JsonSerializer.SerializeToUtf8Bytes(new { sheetPath2Index = _paths, sheetName2Index = _groups, sheetsDataList = _sprites });
}
