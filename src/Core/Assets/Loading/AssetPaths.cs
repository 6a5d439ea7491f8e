using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>Reads types and locations of assets from their paths. A path can be a piece of a longer text, and ends at its first NUL.</summary>
public static class AssetPaths
{
    public const string AssetsRoot = "Assets/", ResourcesRoot = "Assets/Resources/", DefaultResourcesRoot = "Assets/Resources/Default/";
    const int LongestExtension = 16;

    static readonly Dictionary<string, AssetType> s_fileExtToAssetType = MakeExtensions(
        (AssetType.Font, [".ttf", ".otf", ".fontsettings"]),
        (AssetType.Texture, [".png", ".tga", ".jpg", ".bmp", ".psd", ".dds", ".exr", ".hdr"]),
        (AssetType.AnimationClip, [".anim"]), (AssetType.Controller, [".controller"]), (AssetType.Material, [".mat"]),
        (AssetType.Model, [".fbx", ".obj"]), (AssetType.Mesh, [".mesh.asset"]), (AssetType.Shader, [".shader", ".cginc"]),
        (AssetType.Script, [".cs", ".js", ".dll"]), (AssetType.Prefab, [AssetLoader.PrefabExt]), (AssetType.Level, [AssetLoader.SceneExt]),
        (AssetType.Text, [".lua", ".txt", ".xml", ".json"]), (AssetType.AudioClip, [".mp3", ".ogg", ".wav"]), (AssetType.Video, [".mp4"]),
        (AssetType.AudioMixer, [".mixer"]), (AssetType.Playable, [".playable"]), (AssetType.ShaderVariants, [".shadervariants"]),
        (AssetType.Generic, [".asset"]), (AssetType.Bin, [".bytes"]), (AssetType.AvatarMask, [".mask"]), (AssetType.ComputeShader, [".compute"]),
        (AssetType.ShaderGraph, [".shadergraph"]), (AssetType.RenderTexture, [".rendertexture"]));

    /// <param name="ext">With its dot.</param>
    public static AssetType ClassifyAssetByExt(ReadOnlySpan<char> ext) =>
        s_fileExtToAssetType.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(ext, out AssetType type) ? type : AssetType.Generic;

    /// <summary>Also for a double extension whose second part is known.</summary>
    internal static bool IsKnownExtension(ReadOnlySpan<char> ext) =>
        s_fileExtToAssetType.GetAlternateLookup<ReadOnlySpan<char>>().ContainsKey(ext[ext.LastIndexOf('.')..]);

    /// <summary>Unknown for a path without extension.</summary>
    public static AssetType ClassifyAsset(ReadOnlySpan<char> filePath)
    {
        filePath = NTStringComparer.Logical(filePath);
        int dot = IndexOfExtension(filePath);
        return dot < 0 ? AssetType.Unknown : ClassifyAssetByExt(filePath[dot..]);
    }

    /// <summary>Whether who asks for the type gets what the path itself stands for; other types lead to parts of it, as a picture's sprites are.</summary>
    public static bool IsUsualType(string path, Type? type)
    {
        Type usual = new LoadParams(path, null).type;
        return type == null || type.IsAssignableFrom(usual) || usual.IsAssignableFrom(type);
    }

    public static Type GetTypeFromAssetType(AssetType type) => type switch
    {
        AssetType.Texture => typeof(Texture),
        AssetType.Mesh => typeof(Mesh),
        AssetType.Model or AssetType.Prefab => typeof(GameObject),
        AssetType.Shader or AssetType.ShaderGraph => typeof(Shader),
        AssetType.AudioClip => typeof(AudioClip),
        AssetType.AnimationClip => typeof(AnimationClip),
        AssetType.Font => typeof(Font),
        AssetType.Material => typeof(Material),
        AssetType.Text => typeof(TextAsset),
        AssetType.Level => typeof(AssetLoader.Level),
        AssetType.AudioMixer => typeof(AudioMixer),
        AssetType.Playable => typeof(PlayableAsset),
        AssetType.ShaderVariants => typeof(ShaderVariantCollection),
        AssetType.AvatarMask => typeof(AvatarMask),
        AssetType.ComputeShader => typeof(ComputeShader),
        _ => typeof(EngineObject),
    };

    /// <summary>Holds nothing but its own data.</summary>
    public static bool IsPrimitiveAsset(AssetType type) => type is AssetType.Texture or AssetType.Mesh or AssetType.AudioClip or AssetType.AnimationClip
        or AssetType.Text or AssetType.Bin or AssetType.Script or AssetType.Video or AssetType.AudioMixer;

    /// <summary>Where the dot of the extension stands, or -1. A double extension counts as one when its second part is ".asset".</summary>
    public static int IndexOfExtension(ReadOnlySpan<char> path)
    {
        path = NTStringComparer.Logical(path);
        int assetDot = -1;
        for (int i = path.Length - 1; i >= Math.Max(1, path.Length - LongestExtension); i--)
        {
            if (path[i] is '/' or '\\') break;
            if (path[i] != '.') continue;
            if (assetDot >= 0 || !path[i..].Equals(".asset", StringComparison.OrdinalIgnoreCase)) return i;
            assetDot = i;
        }
        return assetDot;
    }

    /// <summary>The whole path of an asset in the folder of a variant: below the resources, unless the path says otherwise.</summary>
    public static void AppendFullPath(ref TextBuilder text, ReadOnlySpan<char> path, string? variant)
    {
        ReadOnlySpan<char> root = path.StartsWith(DefaultResourcesRoot) ? DefaultResourcesRoot : path.StartsWith(ResourcesRoot) ? ResourcesRoot
            : path.StartsWith(AssetsRoot) ? AssetsRoot : "";
        text.Append(root.IsEmpty ? ResourcesRoot : root);
        AppendFolder(ref text, variant);
        text.Append(path[root.Length..]);
    }

    static void AppendFolder(ref TextBuilder text, string? folder)
    {
        if (string.IsNullOrEmpty(folder)) return;
        text.Append(folder);
        text.Append('/');
    }

    /// <summary>Gives the path of an asset among the built-in resources; false when it can't be one of them.</summary>
    public static bool RelateToResourcesPath(ReadOnlySpan<char> path, out ReadOnlySpan<char> relative)
    {
        bool isRooted = path.StartsWith(ResourcesRoot);
        relative = isRooted ? path[ResourcesRoot.Length..] : path;
        return isRooted || !path.StartsWith(AssetsRoot);
    }

    /// <summary>The folder of the files that are made for a platform.</summary>
    public static string GetRuntimePlatformAssetGroup(RuntimePlatform platform) => platform switch
    {
        RuntimePlatform.OSXPlayer or RuntimePlatform.WindowsPlayer or RuntimePlatform.LinuxPlayer => "Standalone",
        RuntimePlatform.IPhonePlayer => "iOS",
        RuntimePlatform.Android => "Android",
        _ => "Default",
    };

    /// <summary>The text itself when it is the same, so that equal paths share one string.</summary>
    public static string Share(ReadOnlySpan<char> text, string candidate) => text.SequenceEqual(candidate) ? candidate : text.ToString();

    static Dictionary<string, AssetType> MakeExtensions(params ReadOnlySpan<(AssetType type, string[] extensions)> table)
    {
        Dictionary<string, AssetType> types = new(NTStringComparer.sharedInstance_ignoreCase);
        foreach ((AssetType type, string[] extensions) in table)
        {
            foreach (string extension in extensions) types.Add(extension, type);
        }
        return types;
    }
}
