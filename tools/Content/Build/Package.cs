using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Security.Cryptography;
using System.Text;

namespace Content;

/// <summary>
/// The installed package: a zip file with all data below "assets/". Nothing in it is compressed, so that the game reads it in place.
/// </summary>
sealed class Package
{
    /// <summary>Zip files know no earlier date; a fixed one keeps equal content equal.</summary>
    static readonly DateTimeOffset s_date = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);

    readonly SortedDictionary<string, byte[]> _entries = new(StringComparer.Ordinal);

    internal void Add(string name, byte[] data) => _entries.Add("assets/" + name, data);

    /// <summary>32 hexadecimal digits that change when anything in the package does, or in its updates.</summary>
    internal string Digest(IEnumerable<Package> updates)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var (name, data) in updates.Prepend(this).SelectMany(static package => package._entries))
        {
            hash.AppendData(Encoding.UTF8.GetBytes($"{name}:{data.Length}:"));
            hash.AppendData(data);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset().AsSpan(0, 16));
    }

    internal void Write(Stream target)
    {
        using var zip = new ZipArchive(target, ZipArchiveMode.Create, true);
        foreach (var (name, data) in _entries)
        {
            var entry = zip.CreateEntry(name, CompressionLevel.NoCompression);
            entry.LastWriteTime = s_date;
            using var stream = entry.Open();
            stream.Write(data);
        }
    }
}
