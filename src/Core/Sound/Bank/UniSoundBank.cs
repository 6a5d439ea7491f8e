using System.Collections.Generic;
using Morvek.Base;

namespace UniSound;

/// <summary>The clips of the sound effects. Effects that name the same file share one.</summary>
public sealed class UniSoundBank
{
    readonly List<UniSoundBuffer> _soundSources = [];
    readonly Dictionary<string, UniSoundBuffer> _soundSourceLut = [];

    /// <summary>Null for a file that does not exist.</summary>
    public UniSoundBuffer? AddSound(string? assetPath, UniSoundSystemCore? system, bool onlyInfo)
    {
        if (string.IsNullOrEmpty(assetPath) || (!onlyInfo && system?.IsValid() != true)) return null;
        if (_soundSourceLut.TryGetValue(assetPath, out UniSoundBuffer? known)) return known;
        SoundSourceType type = UniSoundBuffer.GetSourceTypeFromName(assetPath);
        if (type == SoundSourceType.UnDefine) ULogFile.Shared.instance.LogError("Unknown sound file format: '{0}'", assetPath);
        UniSoundBuffer? buffer = UniSoundBufferEx.Exists(assetPath) ? Load(assetPath, type, onlyInfo) : null;
        // A file that is missing now may have come when the definitions are read again.
        if (buffer == null) return null;
        _soundSourceLut[assetPath] = buffer;
        _soundSources.Add(buffer);
        return buffer;
    }

    /// <summary>The buffer that the cache has for the file, else a new one. Its clip is there: a file play begins at once.</summary>
    public UniSoundBuffer? AddSoundByFileName(string assetPath, bool onlyInfo)
    {
        SoundSourceType type = UniSoundBuffer.GetSourceTypeFromName(assetPath);
        if (type == SoundSourceType.UnDefine) return null;
        UniSoundBuffer? buffer = UniSoundBuffer.FindCached(assetPath)?.Shared ?? Load(assetPath, type, true);
        if (buffer == null || onlyInfo) return buffer;
        buffer.Prefetch(false);
        return buffer.HasClip ? buffer : null;
    }

    /// <summary>Clears the table: from now on the definitions hold the buffers.</summary>
    public void PostLoaded() => _soundSourceLut.Clear();

    public void FreeMemory(UniSoundBuffer? buffer) => buffer?.Release();

    public void Clear()
    {
        _soundSourceLut.Clear();
        foreach (UniSoundBuffer buffer in _soundSources) buffer.Release();
        _soundSources.Clear();
    }

    static UniSoundBuffer? Load(string assetPath, SoundSourceType type, bool onlyInfo)
    {
        var buffer = new UniSoundBuffer(type);
        if (buffer.Load(assetPath, null, onlyInfo) >= 0) return buffer;
        buffer.Release();
        return null;
    }
}
