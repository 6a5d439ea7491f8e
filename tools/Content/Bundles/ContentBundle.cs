using System;
using System.Collections.Generic;
using System.Linq;
using System.Security.Cryptography;
using Engine;
using Morvek.Core;
using static Morvek.Core.Internal.AssetBundleManifest;

namespace Content;

/// <summary>A bundle of the package. Its file is hidden, and has its digest in the name.</summary>
/// <param name="path">The source folder, or the scene, that the bundle holds.</param>
/// <param name="isDefault">Whether the launcher loads the bundle at every start.</param>
sealed class ContentBundle(string id, string path, bool isDefault)
{
    const string PackageFolder = "AssetBundles/";

    static readonly Dictionary<string, AssetType> s_types = new()
    {
        [nameof(AnimationClip)] = AssetType.AnimationClip, [nameof(AnimatorController)] = AssetType.Controller, [nameof(AvatarMask)] = AssetType.AvatarMask,
        [nameof(AudioClip)] = AssetType.AudioClip, [nameof(AudioMixer)] = AssetType.AudioMixer, [nameof(ComputeShader)] = AssetType.ComputeShader,
        [nameof(Font)] = AssetType.Font, [BitmapFontLoader.Type] = AssetType.Font,
        [nameof(GameObject)] = AssetType.Prefab, [nameof(Material)] = AssetType.Material,
        [nameof(Mesh)] = AssetType.Mesh, [ModelLoader.Type] = AssetType.Model,
        [nameof(PlayableAsset)] = AssetType.Playable, [nameof(RenderTexture)] = AssetType.RenderTexture,
        [nameof(Scene)] = AssetType.Level, [nameof(Shader)] = AssetType.Shader, [ShaderGraphLoader.Type] = AssetType.ShaderGraph,
        [nameof(ShaderVariantCollection)] = AssetType.ShaderVariants, [nameof(TextAsset)] = AssetType.Text,
        [nameof(Texture2D)] = AssetType.Texture, [nameof(VideoClip)] = AssetType.Video,
    };

    internal string Id => id;
    internal string Path => path;
    internal bool IsDefault => isDefault;
    internal List<PackedAsset> Assets { get; } = [];

    /// <summary>All bundles that must be open for this one, in the order in which they have to be opened.</summary>
    internal List<ContentBundle> Dependencies { get; } = [];

    /// <summary>How many bundles need this one.</summary>
    internal int Users { get; set; }

    internal byte[] File { get; private set; } = [];
    internal string Digest { get; private set; } = "";
    internal string FileName => $"{PackageFolder}{id}_{Digest}.ab";

    /// <summary>The type that all assets share, else <see cref="AssetType.Mix"/>. A bundle with a scene counts as a scene.</summary>
    internal AssetType Type => Assets.Exists(IsScene) ? AssetType.Level : Assets.Select(TypeOf).Distinct().ToArray() is [var type] ? type : AssetType.Mix;

    internal int TypeMask => Assets.Aggregate(0, static (mask, asset) => mask | 1 << (int)TypeOf(asset));

    internal Flags Flags => Flags.Encrypted | Flags.WithFileHash | (isDefault ? Flags.DefaultBundle : Flags.None)
        | Users switch { 0 => Flags.Ref_0, 1 => Flags.Ref_1, _ => Flags.None };

    internal void Write()
    {
        var writer = new BundleWriter { Scene = Assets.Find(IsScene)?.Entry.Path };
        writer.Dependencies.AddRange(Dependencies.Select(static needed => needed.Id));
        foreach (var asset in Assets) writer.Add(asset);
        byte[] container = writer.ToArray();
        StoredBundle.Hide(container);
        // The padding's random seed is the content's checksum, so that the same sources give the same file.
        File = [.. StoredBundle.MakePad((int)Crc32.Compute(container)), .. container];
        Digest = Convert.ToHexStringLower(MD5.HashData(File));
    }

    static bool IsScene(PackedAsset asset) => asset.Entry.Type == nameof(Scene);

    static AssetType TypeOf(PackedAsset asset) => s_types.GetValueOrDefault(asset.Entry.Type, AssetType.Generic);
}
