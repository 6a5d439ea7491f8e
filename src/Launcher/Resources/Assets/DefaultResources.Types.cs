/*
 * Fills in whichever of extension and type the caller left out, so that Load has both a path for
 * the manifest and a type for the engine. The two tables are not inverses of each other: ".txt"
 * leads to TextAsset, but TextAsset leads to ".bytes".
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>
    /// Kinds without an entry, such as Bin or Generic, fall back to the base type.
    /// </summary>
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
        AssetType.AudioMixer => typeof(AudioMixer),
        AssetType.Playable => typeof(PlayableAsset),
        AssetType.ShaderVariants => typeof(ShaderVariantCollection),
        AssetType.AvatarMask => typeof(AvatarMask),
        AssetType.ComputeShader => typeof(ComputeShader),
        _ => typeof(EngineObject),
    };

    /// <summary>Finds the type by the extension, or the extension by the type. Without either a template is meant.</summary>
    public static LoadParams _FixAssetPathWithType(string filePath, Type? type)
    {
        int dot = _IndexOfExt(filePath);
        // A type given by the caller wins over the extension. "UI/Icon.png" without a type gives
        // Texture and the stem "UI/Icon".
        if (dot >= 0) return new LoadParams(filePath, filePath[..dot], type ?? GetTypeFromAssetType(ClassifyAsset(filePath)));
        type ??= typeof(GameObject);
        string? extension = UsualExtension(type);
        // A picture can have one of several extensions, so ".png" is only assumed; the error is
        // logged, but loading goes on with that path.
        if (type == typeof(Sprite) || type == typeof(Texture2D))
        {
            ULogFile.Shared.instance.LogError("No file extension specified for {0} asset: {1}", type.Name, filePath);
            extension = ".png";
        }
        // For a type such as AudioClip no extension is known, so fullPath is null and Load goes
        // straight to the built-in resources.
        return new LoadParams(extension == null ? null : filePath + extension, filePath, type);
    }

    /// <summary>
    /// Components, playable assets and data assets match with their derived types, the others only
    /// exactly.
    /// </summary>
    static string? UsualExtension(Type type)
    {
        if (type == typeof(GameObject) || typeof(Component).IsAssignableFrom(type)) return PrefabExt;
        if (type == typeof(AnimationClip)) return ".anim";
        if (type == typeof(Shader)) return ".shader";
        if (type == typeof(Material)) return ".mat";
        if (type == typeof(TextAsset)) return ".bytes";
        if (typeof(PlayableAsset).IsAssignableFrom(type)) return ".playable";
        if (type == typeof(ShaderVariantCollection)) return ".shadervariants";
        if (typeof(DataAsset).IsAssignableFrom(type)) return ".asset";
        if (type == typeof(AvatarMask)) return ".mask";
        return type == typeof(ComputeShader) ? ".compute" : null;
    }
}
