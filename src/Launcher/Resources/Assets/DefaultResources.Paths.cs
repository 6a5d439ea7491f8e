/*
 * These helpers work on the text of asset paths alone and touch no files. _IndexOfExt finds where
 * the extension starts; ClassifyAsset builds on it to get an AssetType, and _FixAssetPathWithType
 * uses it to fill a LoadParams.
 */
using System;
using Morvek.Core;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>
    /// Counted without the dot. The longest extension known here, ".shadervariants", has 14
    /// letters, so a longer new one would need a higher limit.
    /// </summary>
    public const int MaxExtLength = 15;
    public const string PrefabExt = ".prefab", ResourcesRoot = "Assets/Resources/";

    /// <summary>What a path and a type together stand for.</summary>
    /// <param name="fullPath">With extension; null when the type has no usual one.</param>
    public readonly record struct LoadParams(string? fullPath, string fullPathWithoutExt, Type type)
    {
        public string GetFullAssetPath() => $"{fullPath}:{type.Name}";
    }

    public static AssetType ClassifyAsset(string filePath)
    {
        int dot = _IndexOfExt(filePath);
        // Lower case is needed because the table compares exactly: "Icon.PNG" is looked up as
        // ".png" and gives Texture. An extension not in the table gives Generic, while a path
        // without one gives Unknown.
        return dot < 0 ? AssetType.Unknown : ClassifyAssetByExt(filePath[dot..].ToLowerInvariant());
    }

    /// <param name="ext">With its dot, in lower case.</param>
    public static AssetType ClassifyAssetByExt(string ext) => ext switch
    {
        ".txt" or ".lua" or ".json" or ".xml" => AssetType.Text,
        ".bmp" or ".psd" or ".png" or ".jpg" or ".exr" or ".hdr" or ".dds" or ".tga" => AssetType.Texture,
        ".obj" or ".fbx" => AssetType.Model,
        ".shader" or ".cginc" => AssetType.Shader,
        ".mp3" or ".wav" or ".ogg" => AssetType.AudioClip,
        ".anim" => AssetType.AnimationClip,
        ".ttf" or ".otf" or ".fontsettings" => AssetType.Font,
        ".controller" => AssetType.Controller,
        ".mat" => AssetType.Material,
        ".bytes" => AssetType.Bin,
        PrefabExt => AssetType.Prefab,
        ".engine" => AssetType.Level,
        ".js" or ".cs" or ".dll" => AssetType.Script,
        ".mp4" => AssetType.Video,
        ".mixer" => AssetType.AudioMixer,
        ".playable" => AssetType.Playable,
        ".shadervariants" => AssetType.ShaderVariants,
        ".mask" => AssetType.AvatarMask,
        ".compute" => AssetType.ComputeShader,
        ".shadergraph" => AssetType.ShaderGraph,
        ".rendertexture" => AssetType.RenderTexture,
        _ => AssetType.Generic,
    };

    /// <summary>
    /// Turns "Assets/Resources/UI/Icon" into "UI/Icon", the form that Resources.Load takes; other
    /// paths come back unchanged.
    /// </summary>
    public static string RelateToResourcesPath(string path) => path.StartsWith(ResourcesRoot, StringComparison.Ordinal) ? path[ResourcesRoot.Length..] : path;

    /// <summary>The place of the dot; -1 without an extension, or with one that is too long to be one.</summary>
    public static int _IndexOfExt(string fullPathName)
    {
        // Index 0 is left out, so a bare ".png" has no extension. In a path of 20 characters the
        // search ends at index 4, which leaves 15 characters behind the dot.
        for (int i = fullPathName.Length - 1; i >= Math.Max(1, fullPathName.Length - MaxExtLength - 1); i--)
        {
            if (fullPathName[i] == '.') return i;
            // A dot in a folder's name must not count: "v1.2/Icon" gives -1.
            if (fullPathName[i] is '/' or '\\') return -1;
        }
        return -1;
    }
}
