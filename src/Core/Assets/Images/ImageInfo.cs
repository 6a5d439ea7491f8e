using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The size of a picture in pixels, known without loading it.</summary>
public readonly record struct ImageInfo(ushort width, ushort height)
{
    const string FileName = "ImageInfo.json";

    static readonly Dictionary<string, ImageInfo> s_bank = new(NTStringComparer.sharedInstance);
    static string s_root = "";

    public static string GetFullPath() => $"{ProjectPath.GetAssetRoot()}/{FileName}";

    /// <summary>Reads the sizes of all pictures. False for a file that is no JSON; without a file there are none.</summary>
    public static bool Reload()
    {
        s_bank.Clear();
        s_root = "";
        bool isBuiltin = false;
        string text = StreamingAssetsLoader.LoadText(FileName, ref isBuiltin, fileIsMandatory: false);
        if (!Read(text)) return false;
        ULogFile.Shared.instance.Log(isBuiltin ? "ImageInfo loaded from package: {0}, count: {1}" : "ImageInfo loaded from file: {0}, count: {1}", FileName,
            s_bank.Count);
        return true;
    }

    /// <summary>Null for a picture that is not listed, and for paths that the list has nothing to do with.</summary>
    public static ImageInfo? GetImageInfo(ReadOnlySpan<char> fullPath)
    {
        if (!fullPath.StartsWith(s_root)) return null;
        if (s_bank.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(fullPath[s_root.Length..], out ImageInfo info)) return info;
        ULogFile.Shared.instance.LogError("ImageInfo can't be found: '{0}', try to refresh ImageInfo database!", fullPath.ToString());
        return null;
    }

    static bool Read(string text)
    {
        if (text.Length == 0) return true;
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        if (!JsonNode.TryParse(text, out JsonNode? json, out string error))
        {
            ULogFile.Shared.instance.LogError("'{0}' cannot be read: {1}", FileName, error);
            return false;
        }
        s_root = json.Get("root", "");
        if (s_root.Length > 0 && !s_root.EndsWith('/')) s_root += "/";
        for (int i = 0; i < json.Names.Length; i++)
        {
            if (json.Names[i] != "variants" && json.Children[i] is { IsArray: true, Count: 2 } size)
                s_bank[json.Names[i]] = new ImageInfo((ushort)size[0]!.Integer, (ushort)size[1]!.Integer);
        }
        json.Release();
        return true;
    }
}
