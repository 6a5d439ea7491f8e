using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Threading.Tasks;

namespace Content;

/// <summary>
/// The digest of each source as it was when the build began. What is saved while it runs has another, and is packed the next time. Any thread.
/// </summary>
sealed class SourceDigests
{
    readonly ConcurrentDictionary<string, string> _digests = [];
    readonly SortedSet<string> _sources;

    internal SourceDigests(IEnumerable<string> folders)
    {
        _sources = new(folders.SelectMany(SourceTree.Files).Select(static source => source.File), StringComparer.Ordinal);
        Parallel.ForEach(_sources, file => _ = Of(file));
    }

    /// <summary>A text that changes with any source.</summary>
    internal string State => string.Concat(_sources.Select(file => $"\n{file} {Of(file)}"));

    /// <summary>Adds a sidecar that the build itself has written, so that the next build does not take it for a change.</summary>
    internal void Add(string file) => _sources.Add(file);

    /// <summary>The digest of a file, "" when the file does not exist.</summary>
    internal string Of(string file) => _digests.GetOrAdd(file, static file =>
    {
        try
        {
            return Of(File.ReadAllBytes(file));
        }
        catch (IOException) when (!File.Exists(file))
        {
            return "";
        }
    });

    internal static string Of(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes));
}
