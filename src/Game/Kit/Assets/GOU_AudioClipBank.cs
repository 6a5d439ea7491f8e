using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Clips of sounds that stay loaded while the object is there.</summary>
public sealed class GOU_AudioClipBank : Behaviour
{
    [Stored] List<ClipRef>? m_clips;
    [Stored] bool m_autoLoad, m_unloadWhenDisabled;
    bool _autoLoadPerformed;

    public struct ClipRef
    {
        /// <summary>Another name to find it by.</summary>
        public string? alias;
        /// <summary>The path holds the name of the sound, the sub-asset name that of the clip.</summary>
        public AssetReferencePath pathRef;
        public bool async;
        [NotStored] public AssetReference? assetRef;

        public readonly bool isLoaded => assetRef is { isLoaded: true };
        public readonly bool isLoading => assetRef is { isLoaded: false, isLoading: true };
        public readonly AudioClip? clip => assetRef?.audioClip;
        public readonly bool assetRefIsNullOrEmpty => !isLoaded && !isLoading;

        internal readonly bool IsCalled(string name, string? ownName) => ownName == name || !string.IsNullOrEmpty(alias) && alias == name;
    }

    public bool _m_unloadWhenDisabled => m_unloadWhenDisabled;
    public int audioCount => Clips.Length;

    public bool isLoading
    {
        get
        {
            foreach (ref readonly ClipRef clip in Clips)
            {
                if (clip.isLoading) return true;
            }
            return false;
        }
    }

    public bool isFullLoaded
    {
        get
        {
            foreach (ref readonly ClipRef clip in Clips)
            {
                if (!clip.isLoaded) return false;
            }
            return m_clips != null;
        }
    }

    System.Span<ClipRef> Clips => CollectionsMarshal.AsSpan(m_clips);

    public void ReloadAll()
    {
        foreach (ref ClipRef clip in Clips)
        {
            AssetReference.Delete(ref clip.assetRef);
            if (!string.IsNullOrEmpty(clip.pathRef.path)) clip.assetRef = AssetLoader.LoadSFX(clip.pathRef.path, clip.pathRef.subAssetName, clip.async);
        }
    }

    /// <summary>Loads the clips once each time the object is switched on, and not while <see cref="GOActions.GOA_PlaySFX.globalEnabled"/> is off.</summary>
    public void ReloadAllWhenNeeded()
    {
        if (!GOA_PlaySFX.globalEnabled || !m_autoLoad || _autoLoadPerformed) return;
        _autoLoadPerformed = true;
        ReloadAll();
    }

    public void Unload()
    {
        foreach (ref ClipRef clip in Clips) AssetReference.Delete(ref clip.assetRef);
    }

    public void Clear()
    {
        Unload();
        m_clips?.Clear();
    }

    public AudioClip? GetClip(string clipName) => GetClip(clipName, out _);

    /// <summary>By the name of the clip or its other one.</summary>
    public AudioClip? GetClip(string clipName, out DataAsset? lipsyncData)
    {
        foreach (ref readonly ClipRef clip in Clips)
        {
            if (!clip.IsCalled(clipName, clip.pathRef.subAssetName)) continue;
            if (clip.isLoaded) return clip.assetRef!.GetAudioClip(out lipsyncData);
            if (clip.isLoading) ULogFile.Shared.instance.LogWarning("AudioClip '{0}' is loading...", clip.pathRef.path);
        }
        lipsyncData = null;
        return null;
    }

    /// <summary>By the name of the sound or the clip's other one.</summary>
    public bool IsLoaded(string sfxName) => FindSound(sfxName) != null;

    /// <summary>The name of the sound whose clip is loaded and has that name, or that other one.</summary>
    internal string? FindSound(string name)
    {
        foreach (ref readonly ClipRef clip in Clips)
        {
            if (clip.isLoaded && clip.IsCalled(name, clip.pathRef.path) && clip.clip != null) return clip.pathRef.path;
        }
        return null;
    }

    void OnEnable() => ReloadAllWhenNeeded();

    void OnDisable()
    {
        _autoLoadPerformed = false;
        if (m_unloadWhenDisabled) Unload();
    }

    void OnDestroy() => Unload();
    void OnApplicationQuit() => Unload();
}
