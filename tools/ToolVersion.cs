using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Security.Cryptography;

/// <summary>Tells whether a result was made by the same tool.</summary>
static class ToolVersion
{
    /// <summary>Changes with any of the tool's code: that of the engine and of libraries, which writes pictures, sounds and meshes, counts too.</summary>
    internal static readonly string Current = Digest(Directory.GetFiles(AppContext.BaseDirectory, "*.dll").Order(StringComparer.Ordinal));

    static string Digest(IEnumerable<string> files) =>
        Convert.ToHexStringLower(SHA256.HashData([.. files.SelectMany(static file => SHA256.HashData(File.ReadAllBytes(file)))]));
}
