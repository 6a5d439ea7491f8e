using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;

namespace Content;

/// <summary>The folders "Updates/N" of the sources. Each is laid over them, and holds what is new or different in resource version N.</summary>
static class UpdateFolders
{
    /// <summary>The resource version of the installed package; updates begin above it.</summary>
    const int FirstVersion = 1;

    /// <summary>The folders whose files an update can change. Everything else is built into the program.</summary>
    static readonly string[] s_reach = ["Assets/", "Bundles/", "StreamingAssets/", "Code/"];

    /// <summary>The update folders, sorted by version.</summary>
    internal static IEnumerable<(int Version, string Folder)> Find(IEnumerable<string> sourceFolders, List<string> faults)
    {
        var found = new List<(int Version, string Folder)>();
        IEnumerable<string> parents = sourceFolders.Select(static folder => Path.Combine(folder, SourceTree.UpdateFolder)).Where(Directory.Exists);
        foreach (string folder in parents.SelectMany(Directory.GetDirectories))
        {
            string name = Path.GetFileName(folder);
            if (name.StartsWith('.')) continue;
            bool isNumber = int.TryParse(name, NumberStyles.None, CultureInfo.InvariantCulture, out int version) && name == $"{version}";
            if (isNumber && version > FirstVersion) found.Add((version, folder));
            else faults.Add($"{folder}(1): error: the folder of an update has the number of its resource version for its name, {FirstVersion + 1} or more");
        }
        return found.OrderBy(static update => update.Version);
    }

    /// <summary>Faults for files of an update that no game would ever get.</summary>
    internal static IEnumerable<string> FindUnreachable(string update) =>
        from source in SourceTree.Files(update)
        where !Array.Exists(s_reach, folder => source.Path.StartsWith(folder, StringComparison.Ordinal))
        select $"{source.File}(1): error: an update can only bring what lies in {string.Join(", ", s_reach)}";
}
