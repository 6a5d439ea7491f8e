/*
 * Maps the type name in a bundle's directory to the loader for that kind of asset. Find is the
 * lookup and throws for an unknown name, so callers never get null. One instance serves all assets
 * of its kind, and Decode may run on several workers at once, so a loader must keep no state
 * between calls.
 */
using System.Collections.Generic;

namespace Engine;

/// <summary>The loader of each kind of asset, by the type that stands in the bundle's directory.</summary>
static class AssetLoaders
{
    /// <summary>
    /// Most keys come from class names: renaming such a class changes its key, and bundles packed
    /// under the old name are no longer found. A key entered twice raises no error; the later entry
    /// wins.
    /// </summary>
    internal static readonly Dictionary<string, IAssetLoader> ByType = new()
    {
        [nameof(AnimationClip)] = new AnimationClipLoader(),
        [nameof(AnimatorController)] = new AnimatorControllerLoader(),
        [nameof(AvatarMask)] = new AvatarMaskLoader(),
        [nameof(AudioClip)] = new AudioClipLoader(),
        [nameof(AudioMixer)] = new AudioMixerLoader(),
        [nameof(ComputeShader)] = new InertLoader<ComputeShader>(),
        [nameof(DataAsset)] = new DataAssetLoader(),
        [nameof(Font)] = new FontLoader(),
        [BitmapFontLoader.Type] = new BitmapFontLoader(),
        [nameof(GameObject)] = new TemplateLoader(),
        [nameof(Material)] = new MaterialLoader(),
        [nameof(Mesh)] = new MeshLoader(),
        [ModelLoader.Type] = new ModelLoader(),
        [nameof(PlayableAsset)] = new InertLoader<PlayableAsset>(),
        [nameof(RenderTexture)] = new RenderTextureLoader(),
        [nameof(Scene)] = new SceneLoader(),
        [nameof(Shader)] = new ShaderLoader(),
        [ShaderGraphLoader.Type] = new ShaderGraphLoader(),
        [nameof(ShaderVariantCollection)] = new ShaderVariantsLoader(),
        [nameof(TextAsset)] = new TextLoader(),
        [nameof(Texture2D)] = new ImageLoader(),
        [nameof(VideoClip)] = new InertLoader<VideoClip>(),
    };

    internal static IAssetLoader Find(string type) =>
        ByType.TryGetValue(type, out var loader) ? loader : throw new BundleException($"nothing loads assets of the type '{type}'");
}
