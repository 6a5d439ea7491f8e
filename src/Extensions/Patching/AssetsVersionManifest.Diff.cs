/*
 * Compares two manifests by the full paths of their entries, to tell which files stay, change, go
 * or come on the way from this version to the other. Diff indexes both sides, walks its own
 * entries first and then the other's for new ones. IsSame separates equal from changed files and
 * may let TryGetHash store a missing digest in the entry. DumpDiffResult prints such a list,
 * filtered by status.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public sealed partial class AssetsVersionManifest
{
    /// <summary>
    /// DumpDiffResult uses the values as bit positions, so renumbering them changes the meaning of
    /// its masks.
    /// </summary>
    public enum DiffStatus { Equal = 0, NotEqual = 1, New = 2, Delete = 3 }

    /// <summary>Whether the other version differs from this one.</summary>
    /// <param name="result">Gets every file of both; null only asks whether there is any difference.</param>
    /// <param name="hashFile">Computes missing digests of this version's files, and only where the sizes agree.</param>
    public bool Diff(AssetsVersionManifest other, List<(DiffStatus Status, Asset Asset)>? result, out int diff, Func<string, string>? hashFile = null)
    {
        diff = 0;
        // Where paths carry digests, a changed file has another path and is reported as Delete and
        // New, not as NotEqual.
        Dictionary<string, Asset> mine = IndexAssets("src"), others = other.IndexAssets("dst");
        foreach (Asset asset in assets)
        {
            if (!others.TryGetValue(asset.fullPath, out Asset? wanted))
            {
                diff++;
                result?.Add((DiffStatus.Delete, asset));
            }
            else if (IsSame(asset, wanted, hashFile))
            {
                result?.Add((DiffStatus.Equal, asset));
            }
            else
            {
                diff++;
                // Hands out the other version's entry, which has the size and digest the file
                // should get; Equal and Delete hand out this version's.
                result?.Add((DiffStatus.NotEqual, wanted));
            }
            // Without a list the first difference settles the answer, so diff is then at most 1.
            if (diff > 0 && result == null) return true;
        }
        foreach (Asset asset in other.assets)
        {
            if (mine.ContainsKey(asset.fullPath)) continue;
            diff++;
            if (result == null) return true;
            result.Add((DiffStatus.New, asset));
        }
        return diff > 0;
    }

    /// <summary>The entry's digest, computed at most once.</summary>
    public static string TryGetHash(Asset asset, Func<string, string>? hashFile)
    {
        // The function gets the path within the data folder, not an absolute one.
        if (hashFile != null && asset.md5.Length == 0) asset.md5 = hashFile(asset.fullPath);
        return asset.md5;
    }

    /// <param name="diffMask">One bit for each status to show.</param>
    public static void DumpDiffResult(List<(DiffStatus Status, Asset Asset)>? result, string? title, int diffMask)
    {
        if (result == null) return;
        using (UDebug.ChangeColor(ColorIndex.Green))
        {
            if (!string.IsNullOrEmpty(title)) UDebug.Print("[AssetsVersionManifest] dump diff '{0}'.", title);
            if (result.Count == 0) UDebug.Print("[AssetsVersionManifest] there is no differences between two manifests.");
        }
        foreach ((DiffStatus status, Asset asset) in result)
        {
            // The shift binds before the &. To show New (2) and Delete (3) the mask is 4 + 8 = 12.
            if ((diffMask & 1 << (int)status) == 0) continue;
            using var color = UDebug.ChangeColor(ColorOf(status));
            UDebug.Print("[{0}]: '{1}'", status, asset.fullPath);
        }
    }

    static bool IsSame(Asset asset, Asset wanted, Func<string, string>? hashFile)
    {
        UDebug.Ensure(wanted.md5.Length > 0, $"'{wanted.fullPath}' has no digest");
        // Sizes are compared first, so a file of another size is never hashed.
        return asset.size == wanted.size && TryGetHash(asset, hashFile) == wanted.md5;
    }

    static ColorIndex ColorOf(DiffStatus status) => status switch
    {
        DiffStatus.Equal => ColorIndex.Grey,
        DiffStatus.NotEqual => ColorIndex.Yellow,
        DiffStatus.New => ColorIndex.Red,
        DiffStatus.Delete => ColorIndex.Magenta,
        _ => ColorIndex.White,
    };

    Dictionary<string, Asset> IndexAssets(string side)
    {
        var byPath = new Dictionary<string, Asset>(assets.Count, StringComparer.Ordinal);
        foreach (Asset asset in assets)
        {
            // The first entry with a path stays in the index; a later one is only logged.
            if (!byPath.TryAdd(asset.fullPath, asset)) ULogFile.Shared.instance.Log("[AssetsVersionManifest] add {0} file to LUT failed: '{1}'", side, asset.fullPath);
        }
        return byPath;
    }
}
