/*
 * Keeps the size, MD5 text and hash of each bundle in a dictionary that Load fills from JSON text.
 * Load drops the old entries, parses the text and lets Read walk its parallel arrays. The lookups
 * and lists work on what the latest Load left, so it has to come first; after a Load that returns
 * false the list is empty.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>Size and digests of the bundle files, read from "BundleInfo.json". Names ignore letter case.</summary>
public sealed class BundleInfoList
{
    public record struct Info(int size, string md5, Hash128 hash)
    {
        /// <summary>
        /// The default value that Get gives for an unknown name converts to false. So does a listed
        /// file of size 0 without an MD5 text, even if it has a hash.
        /// </summary>
        public static implicit operator bool(Info exists) => exists.size >= 1 || !string.IsNullOrEmpty(exists.md5);
    }

    readonly Dictionary<string, Info> _info = new(StringComparer.OrdinalIgnoreCase);

    public int count => _info.Count;
    public string[] all => [.. _info.Keys];

    /// <summary>The names of the files, which carry the hash of those that have one.</summary>
    public string[] files => [.. _info.Select(entry => entry.Value.hash.isValid ? $"{entry.Key}_{entry.Value.hash}" : entry.Key)];

    public Info Get(string id) => _info.GetValueOrDefault(id);

    public int GetAll(List<string>? output, out long totalSize)
    {
        output?.Clear();
        output?.AddRange(_info.Keys);
        // Sizes are widened before adding, because a sum of int values throws on overflow: two
        // files of 1,500,000,000 already pass the limit of 2,147,483,647.
        totalSize = _info.Values.Sum(info => (long)info.size);
        return _info.Count;
    }

    public bool Load(string source)
    {
        _info.Clear();
        if (JsonNode.TryParse(source, out JsonNode? json, out string error)) return Read(json);
        ULogFile.Shared.instance.LogError("The list of bundles cannot be read: {0}", error);
        return false;
    }

    /// <summary>The arrays run side by side; the shortest of those that must be there counts.</summary>
    bool Read(JsonNode json)
    {
        if (json["files"] is not { IsArray: true } names || json["size"] is not { IsArray: true } sizes) return false;
        JsonNode? digests = json["md5"], hashes = json["hash"];
        // Without digests, arrays of different length fail the load; with digests they are cut to
        // the shortest.
        if (digests == null && names.Count != sizes.Count) return false;
        // Five names, four sizes and three digests give 3. Without digests, int.MaxValue drops out
        // of the minimum.
        int count = Math.Min(Math.Min(names.Count, sizes.Count), digests?.Count ?? int.MaxValue);
        long total = 0;
        for (int i = 0; i < count; i++)
        {
            var info = new Info((int)sizes[i]!.Integer, digests?[i]?.Text ?? "", Hash128.Parse(hashes?[i]?.Text ?? ""));
            // A repeated name, also in another letter case, replaces the earlier entry, yet both
            // add to the total and the count checked below.
            _info[names[i]!.Text ?? ""] = info;
            total += info.size;
        }
        if (digests != null)
            UDebug.Ensure(total == json.Get("totalSize", 0L) && count == json.Get("totalCount", 0), "BundleInfo.json: the totals differ from the list");
        return true;
    }

    public static StringBuilder Hash128ToString(Hash128 hash, StringBuilder builder) => hash.AppendTo(builder);
    public static char HexToChar(int n) => Hash128.HexToChar(n);
}
