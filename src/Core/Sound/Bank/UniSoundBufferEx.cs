/*
 * Connects UniSoundBuffer to the engine's asset loader. InitializeCache has to run before a buffer
 * can load a real clip: it puts LoadClip and UnloadClip into the static hooks of UniSoundBuffer
 * and sets up the cache that both classes share. From then on a buffer calls LoadClip when it
 * needs its clip, and the cache asks Collectable whether an entry may go.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace UniSound;

/// <summary>Loads the clips of sounds, and caches them for a while after their last use.</summary>
public static class UniSoundBufferEx
{
    const int FramesBetweenSweeps = 600;
    const string ResourceRoot = "Assets/Resources/", EmptyClipPath = ResourceRoot + "Default/Sound/empty_sound.wav";

    /// <summary>Clips of the current asset variant are loaded where there are any.</summary>
    public static bool _loadWithVariant;

    /// <summary>The asset variant whose clips are loaded now.</summary>
    internal static string CurrentVariant => _loadWithVariant ? GlobalStatus.curAssetVariant : "";

    public static DataCache<string, UniSoundBuffer>? audioCache { get => UniSoundBuffer._audioCache; set => UniSoundBuffer._audioCache = value; }

    public static void InitializeCache()
    {
        (UniSoundBuffer._loader, UniSoundBuffer._unloader) = (LoadClip, UnloadClip);
        // The hooks are set first, because ForgetClip, which releases the entries of the old
        // cache, calls the unloader.
        audioCache?.Clear();
        audioCache = new DataCache<string, UniSoundBuffer>(
            sweeper: new GcFramebasedSweepingStrategy(FramesBetweenSweeps), gen: new _GcGenerationStrategy(),
            valueReleaser: static buffer => buffer.ForgetClip(), collectableFunc: Collectable);
    }

    public static void Sweep(DataCacheSweepLevel level) => audioCache?.Sweep(level);

    public static DataCacheCollectableFlag Collectable(UniSoundBuffer? buf) => buf?.IsCollectable() ?? DataCacheCollectableFlag.None;

    /// <summary>Built-in sounds can't be asked for: they are loaded.</summary>
    internal static bool Exists(string path)
    {
        bool withVariant = true;
        return AssetLoader.ExistsWithVariant(path, typeof(AudioClip), ref withVariant) || LoadBuiltin(path) != null;
    }

    static HandleRef<AssetObject> LoadClip(
        string path, SoundSourceType type, ref bool isPlaceholder, out HandleRef<AssetObject> lipSyncData,
        Action<HandleRef<AssetObject>, HandleRef<AssetObject>> asyncCallback)
    {
        lipSyncData = default;
        HandleRef<AssetObject> clip = default;
        using (EnterVariantOf(path))
        {
            // For a background load the silent clip below is returned at once and isPlaceholder
            // stays true, so the buffer goes on waiting for asyncCallback.
            if (isPlaceholder)
                AssetLoader.LoadAsync(path, (loaded, _) => asyncCallback(loaded, default), null, typeof(AudioClip), AssetLoadFlag.StrongReferences);
            else if (path.Length > 0) clip = AssetLoader.Load(path, typeof(AudioClip), AssetLoadFlag.StrongReferences);
        }
        // A direct load that fails ends here too: the buffer compares the clip with emptyAudioClip
        // and treats a match as a failure.
        return !clip.IsNull() ? clip : AssetObject.NewWithoutUnload(UniSoundSystem.emptyAudioClip, EmptyClipPath, typeof(AudioClip), AssetLoadFlag.None);
    }

    /// <summary>Sounds have no variants, unless <see cref="_loadWithVariant"/> says so.</summary>
    static AssetLoader.VariantGuard EnterVariantOf(string path)
    {
        if (CurrentVariant.Length == 0) return new AssetLoader.VariantGuard("");
        var guard = new AssetLoader.VariantGuard(CurrentVariant);
        bool withVariant = true;
        // The clip has to exist and withVariant has to be still true; else this guard is disposed
        // before the one without a variant is made.
        if (AssetLoader.ExistsWithVariant(path, typeof(AudioClip), ref withVariant) && withVariant) return guard;
        guard.Dispose();
        return new AssetLoader.VariantGuard("");
    }

    static bool UnloadClip(ref HandleRef<AssetObject> clip, ref HandleRef<AssetObject> lipSyncData)
    {
        if (!lipSyncData.IsNull()) AssetObject.Delete(ref lipSyncData);
        if (clip.IsNull()) return false;
        AssetObject.Delete(ref clip);
        return true;
    }

    /// <summary>
    /// Resources.Load wants the path below the root and without extension:
    /// "Assets/Resources/Default/Sound/empty_sound.wav" is asked for as
    /// "Default/Sound/empty_sound".
    /// </summary>
    static AudioClip? LoadBuiltin(string path) =>
        path.StartsWith(ResourceRoot, StringComparison.Ordinal) ? Resources.Load<AudioClip>(path[ResourceRoot.Length..path.LastIndexOf('.')]) : null;

    sealed class _GcGenerationStrategy : IGcGenerationStrategy
    {
        const int MillisecondsOfLife = 3600;

        public int GetMaxGenerationCount() => 5;
        public bool Collectable(int gen, int lived) => lived > gen * MillisecondsOfLife;
        /// <summary>
        /// For generation 2 the limit is 7200: an entry that lived 3600 weighs 0.5, and from 7200
        /// on it weighs 1. Generation 0 would divide by zero, so it weighs 0.
        /// </summary>
        public float CollectableWeight(int gen, int lived) => gen < 1 ? 0 : Math.Clamp(lived / (float)(gen * MillisecondsOfLife), 0, 1);
    }
}
