/*
 * Answers which picture holds a sprite, from lists read once out of JSON. The constructor reads
 * the pictures first and then the groups, which name pictures by their position in that list. Find
 * goes by path and FindInGroup by group, and both end in KeyOf, which makes the key. The list, the
 * path table and the groups share the same Sheet objects, so when Validate empties the path of a
 * missing picture, all lookups stop finding it.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The sprites of many pictures, as the content build lists them.</summary>
sealed class SpriteBank
{
    /// <summary>
    /// Stands in until a bank was read: its lists are empty, so each lookup gives the empty key.
    /// </summary>
    public static readonly SpriteBank None = new(JsonNode.NewObject(), "", "");

    readonly string _file, _patchName;
    readonly List<Sheet> _sheets = [];
    readonly Dictionary<string, Sheet> _byPath = new(NTStringComparer.sharedInstance);
    readonly Dictionary<string, Group> _groups = new(NTStringComparer.sharedInstance);

    public SpriteBank(JsonNode json, string file, string patchName)
    {
        (_file, _patchName) = (file, patchName);
        // Has to run before the groups are made, because SheetsOf turns their numbers into entries
        // of _sheets.
        ReadSheets(json["sheetPath2Index"], json["sheetsDataList"]);
        if (json["sheetName2Index"] is not { IsObject: true } groups) return;
        for (int i = 0; i < groups.Count; i++) _groups[groups.Names[i]] = new Group(SheetsOf(groups.Children[i]));
    }

    public SpriteManager.SpriteKey Find(ReadOnlySpan<char> name, ReadOnlySpan<char> path, int type) =>
        _byPath.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(path, out Sheet? sheet) ? KeyOf(sheet, name, type) : SpriteManager.SpriteKey.Empty;

    public SpriteManager.SpriteKey FindInGroup(ReadOnlySpan<char> name, ReadOnlySpan<char> group, int type) =>
        _groups.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(group, out Group? found) && found.Find(name) is { } sheet
            ? KeyOf(sheet, name, type)
            : SpriteManager.SpriteKey.Empty;

    public void Validate(Action<string>? report, List<string>? whiteList)
    {
        if (!ABMApi.loaded) return;
        foreach (Sheet sheet in _sheets)
        {
            // An empty path was either listed so or cleared by an earlier call, so a missing
            // picture is dealt with once.
            if (sheet.Path.Length == 0 || AssetLoader.Exists(sheet.Path, null)) continue;
            if (whiteList == null) report?.Invoke($"[SpriteManager] asset does not exist: '{sheet.Path}' : '{_file}'");
            sheet.Path = "";
        }
        // Runs after the pictures were checked, since IsUsable depends on the paths that the loop
        // above may have emptied.
        foreach ((string name, Group group) in _groups)
        {
            if (group.IsUsable) continue;
            report?.Invoke($"[SpriteManager] sprite sheet is not useable: '{name}' : '{_file}'");
            // Dictionary allows Remove during its own enumeration; adding an entry here would
            // throw.
            _groups.Remove(name);
        }
    }

    /// <summary>
    /// Uses the name as the bank stores it, not the caller's span. No new string is needed, and
    /// equal requests give equal keys, on which SpriteManager's reference counts rely.
    /// </summary>
    SpriteManager.SpriteKey KeyOf(Sheet sheet, ReadOnlySpan<char> name, int type) =>
        sheet.Path.Length > 0 && sheet.Sprites.TryGetValue(name, out string? known)
            ? new SpriteManager.SpriteKey(sheet.Path, known, type, _patchName)
            : SpriteManager.SpriteKey.Empty;

    void ReadSheets(JsonNode? paths, JsonNode? sprites)
    {
        for (int i = 0; i < paths?.Count; i++)
        {
            // Both lists run in parallel by position. A picture without a path or without sprites
            // is added all the same, because skipping it would shift the numbers that groups use.
            var sheet = new Sheet(paths[i]!.Text ?? "", sprites?[i] is { IsObject: true } names ? names.Names.ToArray() : []);
            _sheets.Add(sheet);
            // A repeated path stays in _sheets, so a group can still reach it by number; only the
            // path table ignores it.
            if (sheet.Path.Length > 0 && !_byPath.TryAdd(sheet.Path, sheet))
                ULogFile.Shared.instance.LogError("'{0}' lists '{1}' twice: the first one counts.", _file, sheet.Path);
        }
    }

    /// <summary>A group has one picture, or several by their names.</summary>
    Sheet[] SheetsOf(JsonNode json)
    {
        JsonNode[] indices = json.IsObject ? json.Children.ToArray() : [json];
        // Entries that are no numbers or lie out of range are dropped. With three pictures, a
        // group with the values 0, 2 and 7 gets the first and the third.
        return [.. indices.Where(index => index.IsNumber && index.Integer >= 0 && index.Integer < _sheets.Count).Select(index => _sheets[(int)index.Integer])];
    }

    /// <summary>
    /// A class, so that a change of Path is seen through each table that refers to the picture.
    /// </summary>
    sealed class Sheet(string path, string[] sprites)
    {
        /// <summary>Empty for a picture that is not there.</summary>
        public string Path = path;
        /// <summary>
        /// Kept as a lookup by span, so that asking for a name allocates no string; Set leads back
        /// to the set itself.
        /// </summary>
        public readonly HashSet<string>.AlternateLookup<ReadOnlySpan<char>> Sprites =
            sprites.ToHashSet(NTStringComparer.sharedInstance).GetAlternateLookup<ReadOnlySpan<char>>();
    }

    sealed class Group(Sheet[] sheets)
    {
        /// <summary>
        /// A group of three pictures is searched one by one, a group of four gets a table.
        /// </summary>
        const int FewSheets = 4;

        /// <summary>Large groups know where each sprite is.</summary>
        readonly Dictionary<string, Sheet>? _bySprite = sheets.Length < FewSheets ? null : MakeTable(sheets);

        /// <summary>
        /// False also for a group without pictures, such as one whose numbers were all out of
        /// range.
        /// </summary>
        public bool IsUsable => Array.Exists(sheets, static sheet => sheet.Path.Length > 0 && sheet.Sprites.Set.Count > 0);

        public Sheet? Find(ReadOnlySpan<char> name)
        {
            if (_bySprite != null) return _bySprite.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name, out Sheet? known) ? known : null;
            foreach (Sheet sheet in sheets)
            {
                // The first picture that is there and lists the sprite wins, so the order in the
                // group matters.
                if (sheet.Path.Length > 0 && sheet.Sprites.Contains(name)) return sheet;
            }
            return null;
        }

        static Dictionary<string, Sheet> MakeTable(Sheet[] sheets)
        {
            Dictionary<string, Sheet> table = new(NTStringComparer.sharedInstance);
            foreach (Sheet sheet in sheets)
            {
                foreach (string sprite in sheet.Sprites.Set) table[sprite] = sheet;
            }
            return table;
        }
    }
}
