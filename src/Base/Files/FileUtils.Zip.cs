using System;
using System.Collections.Generic;
using System.IO;
using Engine;

namespace Morvek.Base;

partial class FileUtils
{
    public class ExtractZipArgs
    {
        /// <summary>Folders in the archive, without a separator at the end, whose contents are taken; null takes everything.</summary>
        public string[]? srcDirectories;
        /// <summary>Patterns of paths to leave out: '*' stands for any characters, '?' for one or none.</summary>
        public string[]? excludeDirectories;
        /// <summary>Gets the number of files and of their bytes.</summary>
        public Action<int, long>? onBegin;
        /// <summary>Gets name and size of each file that was written, or, when nothing is, its whole path.</summary>
        public Action<string, long>? onProgress;
        /// <summary>Called in any case.</summary>
        public Action? onEnd;
        /// <summary>Tells what would be written.</summary>
        public bool scanOnly;
    }

    /// <summary>Unpacks a zip archive. A file that cannot be written, or would land outside of the folder, is logged and left out.</summary>
    /// <exception cref="InvalidDataException">The archive is damaged.</exception>
    public static void ExtractZipFile(string archiveFilenameIn, string outPath, ExtractZipArgs args)
    {
        ZipReader? archive = null;
        try
        {
            archive = ZipReader.Open(archiveFilenameIn);
            List<(ZipEntry entry, string path)> files = SelectFiles(archive, args, out long bytes);
            if (files.Count > 0) Utils.PCall(args.onBegin, files.Count, bytes);
            using var written = new NewFiles();
            foreach ((ZipEntry entry, string path) in files)
            {
                if (args.scanOnly) Utils.PCall(args.onProgress, entry.Name, entry.Size);
                else if (TryExtract(entry, outPath, path, written)) Utils.PCall(args.onProgress, Path.GetFileName(entry.Name), entry.Size);
                if (written.IsFull) Utils.PCall(written.Finish);
            }
            Utils.PCall(written.Finish);
        }
        finally
        {
            Utils.PCall(args.onEnd);
            archive?.Dispose();
        }
    }

    static List<(ZipEntry entry, string path)> SelectFiles(ZipReader archive, ExtractZipArgs args, out long bytes)
    {
        var files = new List<(ZipEntry, string)>();
        bytes = 0;
        foreach (ZipEntry entry in archive.Entries)
        {
            if (entry.IsFolder || FindSource(entry.Name, args.srcDirectories) is not { } source) continue;
            if (args.excludeDirectories != null && Array.Exists(args.excludeDirectories, pattern => StringUtils.MatchWildcard(entry.Name, pattern))) continue;
            files.Add((entry, entry.Name[source.Length..]));
            bytes += entry.Size;
        }
        return files;
    }

    /// <summary>The start of the name that is not kept; null when the file lies in none of the folders.</summary>
    static string? FindSource(string name, string[]? folders)
    {
        if (folders == null) return "";
        foreach (string folder in folders)
            if (name.StartsWith(folder + "/", StringComparison.Ordinal)) return folder + "/";
        return null;
    }

    static bool TryExtract(ZipEntry entry, string outPath, string path, NewFiles files)
    {
        try
        {
            // Some archives are made with the separators of Windows.
            string root = StringUtils.StandardisePath(Path.GetFullPath(outPath));
            string target = Path.GetFullPath(Path.Combine(root, path.Replace('\\', '/'))).Replace('\\', '/');
            if (!target.StartsWith(root, StringComparison.Ordinal)) throw new InvalidDataException($"zip entry '{entry.Name}' leads out of '{outPath}'");
            CreateDirectory(Path.GetDirectoryName(target)!, false);
            files.Add(target, overwrite: true, unfinished =>
            {
                using Stream source = entry.OpenChecked(), file = File.Create(unfinished);
                source.CopyTo(file);
            });
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }
}
