using System;
using System.IO;
using System.Security.Cryptography;
using Morvek.Base;

namespace Launcher;

/// <summary>The device keeps a copy of each default bundle that it has fetched, so that the next start needs no network.</summary>
static class BundleCopies
{
    const string FolderName = "__default_ab_cache__", StampExtension = ".stamp";

    static string s_root = "";

    public static string GetROOT() => $"{ProjectPath.persistentDataPath}/{FolderName}";

    /// <summary>The folder of the copies, which is made when it is missing.</summary>
    public static string EnsureROOT()
    {
        if (s_root.Length > 0 && Directory.Exists(s_root)) return s_root;
        s_root = GetROOT();
        FileUtils.CreateDirectory(s_root, false);
        Utils.PCall(static () => File.SetAttributes(s_root, File.GetAttributes(s_root) | FileAttributes.Hidden));
        ULogFile.Shared.instance.Log("Default AssetBundleCache ROOT : {0}", s_root);
        return s_root;
    }

    internal static void Delete(string copy)
    {
        Utils.PCall(File.Delete, copy);
        Utils.PCall(File.Delete, copy + StampExtension);
    }

    /// <summary>Bundles have a hash behind their ids, so the copy of a new version leaves that of the one before.</summary>
    internal static void DeleteOlder(string copy)
    {
        const int HashLength = 32;
        string name = Path.GetFileNameWithoutExtension(copy);
        int end = name.LastIndexOf('_') + 1;
        if (end < 2 || name.Length - end != HashLength) return;
        foreach (string other in Directory.GetFiles(Path.GetDirectoryName(copy)!, $"{name[..end]}*{Path.GetExtension(copy)}"))
        {
            if (other.Length == copy.Length && other != copy) Delete(other);
        }
    }

    /// <summary>Deletes all copies; false when there was no folder of them.</summary>
    public static bool Clear()
    {
        try
        {
            string root = GetROOT();
            if (!Directory.Exists(root)) return false;
            ULogFile.Shared.instance.Log("Clear cache: {0}", root);
            FileUtils.RemoveTree(root, false);
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    internal static bool WriteFile(string filePath, ReadOnlyMemory<byte> bytes)
    {
        try
        {
            FileUtils.MakeFile(filePath, overwrite: true, unfinished =>
            {
                using FileStream file = File.Create(unfinished);
                file.Write(bytes.Span);
            });
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>A small file beside each copy: size and digest of the published file, and the checksum of the copy itself.</summary>
    internal struct Stamp
    {
        long _size;
        string _md5;

        /// <summary>0 when it is not known.</summary>
        public uint Crc;

        public static Stamp Of(ReadOnlySpan<byte> file) => new() { _size = file.Length, _md5 = Convert.ToHexStringLower(MD5.HashData(file)) };

        /// <summary>Reads the stamp of a copy; an empty one when it is missing or cannot be read.</summary>
        public static Stamp Read(string cacheFilePath)
        {
            string path = cacheFilePath + StampExtension;
            string[] parts = File.Exists(path) ? File.ReadAllText(path).Split(' ') : [];
            return parts.Length == 3 && long.TryParse(parts[0], out long size) && uint.TryParse(parts[2], out uint crc)
                ? new Stamp { _size = size, _md5 = parts[1], Crc = crc }
                : default;
        }

        public readonly bool Write(string cacheFilePath) =>
            WriteFile(cacheFilePath + StampExtension, System.Text.Encoding.ASCII.GetBytes($"{_size} {_md5} {Crc}"));

        /// <summary>Whether the copy is still the published file. Without a published size and digest every copy is.</summary>
        public readonly bool IsOf(BundleInfoList.Info published) =>
            (published.size < 1 || published.size == _size)
                && (string.IsNullOrEmpty(published.md5) || published.md5.Equals(_md5, StringComparison.OrdinalIgnoreCase));
    }
}
