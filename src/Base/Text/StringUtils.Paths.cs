using System;
using System.IO;
using System.Linq;

namespace Morvek.Base;

/// <remarks>Paths are plain texts here: nothing touches the disk, and what comes out uses '/'.</remarks>
partial class StringUtils
{
    public static readonly char[] Path_Separators = ['/', '\\'];

    /// <summary>Cuts behind the last separator, which stays with the folder.</summary>
    public static void SplitFilename(string qualifiedName, out string outBasename, out string outPath)
    {
        int start = qualifiedName.LastIndexOfAny(Path_Separators) + 1;
        outPath = qualifiedName[..start].Replace('\\', '/');
        outBasename = qualifiedName[start..];
    }

    /// <summary>Cuts at the last '.', which neither part keeps.</summary>
    public static void SplitBaseFilename(string fullName, out string outBasename, out string outExtention)
    {
        int dot = fullName.LastIndexOf('.');
        outBasename = dot < 0 ? fullName : fullName[..dot];
        outExtention = dot < 0 ? "" : fullName[(dot + 1)..];
    }

    public static void SplitFullFilename(string qualifiedName, out string outBasename, out string outExtention, out string outPath)
    {
        SplitFilename(qualifiedName, out string name, out outPath);
        SplitBaseFilename(name, out outBasename, out outExtention);
    }

    public static string RemoveExtension(string fullName)
    {
        SplitBaseFilename(fullName, out string name, out _);
        return name;
    }

    /// <summary>The path with '/' as separators and at its end.</summary>
    public static string StandardisePath(string init)
    {
        string path = init.Replace('\\', '/');
        return path.Length == 0 || path.EndsWith('/') ? path : path + '/';
    }

    public static string StandardisePathWithoutSlash(string init) => init.Replace('\\', '/').TrimEnd('/');

    /// <summary>Joins paths with '/'. Missing parts are left out; a rooted part replaces what stands before it.</summary>
    public static string CombinePath(string? path1, string? path2, string? path3 = null, string? path4 = null, string? path5 = null)
    {
        string path = CombineNoChecks(path1 ?? "", path2 ?? "");
        path = CombineNoChecks(path, path3 ?? "");
        path = CombineNoChecks(path, path4 ?? "");
        return CombineNoChecks(path, path5 ?? "");
    }

    /// <summary>Joins texts with a separator where the left one does not end with it. Missing parts are left out.</summary>
    public static string Combine(
        char separator, string? path1, string? path2, string? path3 = null, string? path4 = null, string? path5 = null)
    {
        string text = CombineNoChecks(separator, path1 ?? "", path2 ?? "");
        text = CombineNoChecks(separator, text, path3 ?? "");
        text = CombineNoChecks(separator, text, path4 ?? "");
        return CombineNoChecks(separator, text, path5 ?? "");
    }

    internal static string CombineNoChecks(string path1, string path2) =>
        Path.IsPathRooted(path2) ? path2 : CombineNoChecks('/', path1, path2);

    internal static string CombineNoChecks(char separator, string path1, string path2)
    {
        if (path2.Length == 0) return path1;
        if (path1.Length == 0) return path2;
        return path1.EndsWith(separator) ? path1 + path2 : path1 + separator + path2;
    }

    /// <summary>The path as seen from a folder; unchanged when the two have no root in common.</summary>
    public static string MakeRelativePath(string workingDirectory, string fullPath)
    {
        if (fullPath.StartsWith(workingDirectory, StringComparison.Ordinal))
        {
            string rest = fullPath[workingDirectory.Length..];
            if (rest.Length == 0 || workingDirectory.Length == 0 || IsPathSeparator(workingDirectory[^1])) return rest;
            if (IsPathSeparator(rest[0])) return rest[1..];
        }

        string[] from = workingDirectory.Split(':', '\\', '/');
        string[] to = fullPath.Split(':', '\\', '/');
        int shared = from.Zip(to).TakeWhile(pair => pair.First == pair.Second).Count();
        if (shared == 0) return fullPath;
        // The last component is always written, so a path that ends above the folder is climbed past and entered again.
        if (shared == to.Length && shared < from.Length) shared--;
        string climb = string.Concat(Enumerable.Repeat("../", from.Length - shared));
        return climb + string.Join('/', to.Skip(Math.Min(shared, to.Length - 1)));
    }

    static bool IsPathSeparator(char c) => c is '/' or '\\';
}
