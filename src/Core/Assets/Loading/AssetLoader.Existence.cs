using System;
using Engine;

namespace Morvek.Core;

// Whether a bundle has an asset. Built-in resources are not asked: nobody knows them before they are loaded.
partial class AssetLoader
{
    public static bool Exists(ReadOnlySpan<char> filePath, Type? type)
    {
        bool withVariant = false;
        return ExistsWithVariant(filePath, type, ref withVariant);
    }

    /// <param name="withVariant">Whether the current variant is tried first; then, whether it was the variant that is there.</param>
    public static bool ExistsWithVariant(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant)
    {
        var found = new TextBuilder();
        try
        {
            return Find(filePath, type, ref withVariant, ref found);
        }
        finally
        {
            found.Dispose();
        }
    }

    /// <summary>"" for an asset that is not there.</summary>
    public static string GetExistsFullPath(ReadOnlySpan<char> filePath, Type? type)
    {
        bool withVariant = false;
        return TryGetExistFullPath(filePath, type, ref withVariant, out string? fullPath) ? fullPath! : "";
    }

    public static bool TryGetExistFullPath(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant, out string? fullPath)
    {
        var found = new TextBuilder();
        try
        {
            bool exists = Find(filePath, type, ref withVariant, ref found);
            fullPath = !exists ? null : ABMApi.InternAssetManifestPathString(found.Text, out string? shared) ? shared : found.ToString();
            return exists;
        }
        finally
        {
            found.Dispose();
        }
    }

    static bool Find(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant, ref TextBuilder found)
    {
        string? variant = withVariant ? currentVariant : null;
        withVariant = false;
        if (!ABMApi.loaded || filePath.StartsWith(DefaultRoot)) return false;
        var path = new LoadParams(filePath, type);
        if (!path.hasFullPath) return false;
        if (!string.IsNullOrEmpty(variant))
        {
            path.AppendFullPath(ref found, variant);
            if (withVariant = ABMApi.Exists(found.Text)) return true;
            found.Length = 0;
        }
        path.AppendFullPath(ref found, null);
        return ABMApi.Exists(found.Text);
    }
}
