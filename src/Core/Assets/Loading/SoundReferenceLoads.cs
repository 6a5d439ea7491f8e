/*
 * Gets sounds from UniSoundSystem by name and ties them to an AssetReference that holds a strong
 * reference. Preload and Load both start the preload first and give null when the system is
 * missing or refuses. A sound that is not ready yet is polled on the DeferredActionQueue, and for
 * Load the clips are then copied into the reference by TakeSamples.
 */
using System;
using Engine;
using Morvek.Base;
using UniSound;

namespace Morvek.Core;

/// <summary>Loads the samples of sounds, and keeps them as long as their reference.</summary>
static class SoundReferenceLoads
{
    internal static AssetReference? Preload(string sfxName, bool strongRef)
    {
        // Without strongRef the preload is started all the same, but null comes back, so null does
        // not always mean failure.
        if (UniSoundSystem.sharedInstance is not { } sounds || !sounds.PreloadSFX(sfxName, true, out bool isLoaded) || !strongRef
            || !sounds.AddSoundFXStrongRef(sfxName))
            return null;
        AssetReference reference = NewSound(sfxName, isLoaded);
        if (!isLoaded) Poll(reference, static reference => reference.isLoaded, static reference => reference._name = reference._sfxHandle);
        return reference;
    }

    internal static AssetReference? Load(string sfxName, string? clipName, bool async, Action<AssetReference, object?>? done, object? context)
    {
        if (UniSoundSystem.sharedInstance is not { } sounds || !sounds.PreloadSFX(sfxName, async, out bool isLoaded) || !sounds.AddSoundFXStrongRef(sfxName))
            return null;
        AssetReference reference = NewSound(sfxName, isLoaded);
        if (!async)
        {
            // With async false a missing clip is skipped, so the result is always true and can be
            // ignored. The done callback is not called on this path.
            TakeSamples(reference, clipName, false);
            return reference;
        }
        // TakeSamples is part of the test, so it runs again at each try until no clip is missing.
        Poll(reference, reference => reference.isLoaded && TakeSamples(reference, clipName, true),
            reference => Utils.PCall(() => done?.Invoke(reference, context)));
        return reference;
    }

    static AssetReference NewSound(string sfxName, bool isLoaded)
    {
        AssetReference reference = AssetReference.New(AssetReference.Type.SFX);
        (reference._sfxHandle, reference._strongRef, reference._name) = (sfxName, true, isLoaded ? sfxName : "");
        return reference;
    }

    /// <summary>Waits for a sound. After half a minute it gives up, without a callback.</summary>
    static void Poll(AssetReference reference, Predicate<AssetReference> isReady, Action<AssetReference> done)
    {
        // A reference that has another id at a later tick no longer belongs to this wait, which
        // then ends without calling done.
        ID64 id = reference._id;
        reference._deferredActionId = DeferredActionQueue.PostTick(() =>
        {
            if (reference._id != id) return true;
            // A closed system ends the wait too, and done still runs, so a callback can get a
            // reference without clips.
            bool isClosed = !UniSoundSystem.HasInitialized();
            if (isClosed) ULogFile.Shared.instance.LogError("UniSoundSystem has been closed.");
            else if (!isReady(reference)) return false;
            reference._deferredActionId = default;
            done(reference);
            return true;
        }, AssetLoader.DefaultAsyncLoadingTimeoutFrames, 0, DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>False while one of them still loads.</summary>
    static bool TakeSamples(AssetReference reference, string? clipName, bool async)
    {
        if (!UniSoundSystem.HasInitialized(out UniSoundSystem? sounds) || sounds!.GetSFXInfo(sounds.GetSFXID(reference._sfxHandle)) is not { } sound)
            return true;
        // Each retry starts from the first sample again, so the clips of the last attempt are
        // dropped first.
        SimpleListPool<EngineObject>.Free(ref reference._audioClips);
        if (sound.samples.Length > 1) reference._audioClips = SimpleListPool<EngineObject>.Allocate();
        foreach (UniSoundFX.SampleInfo sample in sound.samples)
        {
            if (sample.buffer == null) continue;
            if (sample.buffer.Prefetch(async) is not { } clip || clip == null)
            {
                if (async) return false;
                continue;
            }
            reference._audioClips?.Add(clip);
            // The first clip of that name wins, because a filled _path shuts out later ones, on a
            // retry too. A null file leaves _path empty, and a later match then replaces it.
            if (string.IsNullOrEmpty(clipName) || clip.name != clipName || reference._path.Length > 0) continue;
            (reference._subAsset, reference._subAssetName, reference._path) = (clip, clipName, sample.file ?? "");
            reference._assetRef = sample.buffer.GetAssetObjectWithLipsync(out _);
        }
        reference._name = reference._sfxHandle;
        return true;
    }
}
