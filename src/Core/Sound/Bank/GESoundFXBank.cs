using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace UniSound;

/// <summary>All sound effects of the game, by name and by number. The numbers start at 1.</summary>
public sealed class GESoundFXBank
{
    const int MostVariantName = 256;

    /// <summary>Called for every name that is looked up, with the number that was found.</summary>
    public static Action<string?, int>? m_getSoundAction;

    readonly List<UniSoundFX?> _soundFXBank = [];
    readonly Dictionary<string, int> _soundFXBankName = new(StringComparer.OrdinalIgnoreCase);
    UniSoundSystemCore? _system;
    UniSoundBank? _soundBank;

    public bool Initialize(UniSoundSystemCore system)
    {
        if (_system != null) return false;
        (_system, _soundBank) = (system, new UniSoundBank());
        return true;
    }

    /// <summary>Unloads the clips; the definitions stay until others of their names are read.</summary>
    public void Uninitialize()
    {
        foreach (UniSoundFX? sfx in _soundFXBank)
        {
            if (sfx != null) sfx.isOutdated = true;
        }
        _soundBank?.Clear();
        (_system, _soundBank) = (null, null);
    }

    /// <summary>1 for a document without definitions, else 0.</summary>
    public int LoadSoundFXFile(string sfxFileName, string sfxFilePath, bool enableOverwrite)
    {
        ULogFile.Shared.instance.Log("LoadSoundFXFile: {0}", sfxFileName);
        return new SoundFile(sfxFileName, _soundBank ??= new UniSoundBank(), _system).Read(sfxFilePath, sfx => AddSoundFX(sfx, enableOverwrite));
    }

    public bool AddSoundFX(UniSoundFX? sfx, bool enableOverwrite)
    {
        if (sfx == null) return false;
        if (_soundFXBank.Count == 0) _soundFXBank.Add(null);
        if (!_soundFXBankName.TryAdd(sfx.sfxName, _soundFXBank.Count))
        {
            int known = _soundFXBankName[sfx.sfxName];
            if (enableOverwrite || _soundFXBank[known] is { isOutdated: true })
            {
                _soundFXBank[known] = sfx;
                return true;
            }
            ULogFile.Shared.instance.Log("SoundFX is ready exist! : {0}, please delete it.", sfx.sfxName);
        }
        _soundFXBank.Add(sfx);
        return true;
    }

    public UniSoundFX? GetSoundFX(int id) => id > 0 && id < _soundFXBank.Count ? _soundFXBank[id] : null;
    public List<UniSoundFX?> GetSFXList() => _soundFXBank;
    public List<string> GetAllHandleName() => [.. _soundFXBankName.Keys];

    /// <summary>The definition for the player's language goes first: its name has the language's prefix.</summary>
    public bool TryGetSoundFXID(string? sfxName, out int id)
    {
        id = 0;
        if (string.IsNullOrEmpty(sfxName)) return false;
        return GlobalStatus.curSFXNameVariant is { Length: > 0 } prefix && TryGetVariant(prefix, sfxName, out id)
            || _soundFXBankName.TryGetValue(sfxName, out id);
    }

    bool TryGetVariant(string prefix, string sfxName, out int id)
    {
        id = 0;
        if (prefix.Length + sfxName.Length > MostVariantName) return false;
        Span<char> variant = stackalloc char[prefix.Length + sfxName.Length];
        prefix.CopyTo(variant);
        sfxName.CopyTo(variant[prefix.Length..]);
        return _soundFXBankName.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(variant, out id);
    }

    public int GetSoundFXID(string? sfxName)
    {
        TryGetSoundFXID(sfxName, out int id);
        m_getSoundAction?.Invoke(sfxName, id);
        return id;
    }

    /// <summary>Loads a file that is in no definition.</summary>
    public UniSoundBuffer? LoadSound(string fileName, bool onlyInfo) => _soundBank?.AddSoundByFileName(fileName, onlyInfo);

    /// <summary>Begins to load the samples; true when all are there.</summary>
    public bool MakeSureSoundFXIsOK(UniSoundFX? sfx, bool immediately)
    {
        if (sfx == null) return false;
        int loaded = 0;
        for (int i = 0; i < sfx.sampleNum; i++)
        {
            UniSoundFX.SampleInfo sample = sfx.samples[i];
            sample.buffer ??= _soundBank?.AddSound(sample.file, _system, false);
            if (sample.ShareBuffer() is not { } buffer) continue;
            if (!buffer.IsLoading()) buffer.Prefetch(!immediately);
            if (buffer.Loaded()) loaded++;
        }
        return loaded == sfx.sampleNum;
    }

    public bool WaitUntilFullyLoaded(UniSoundFX? sfx) => MakeSureSoundFXIsOK(sfx, false);

    /// <summary>Keeps the samples in memory until the opposite call.</summary>
    public bool IncreaseFXDataImmortalCount(UniSoundFX? sfx) => Pin(sfx, static buffer => buffer.IncreaseImmortalCount());
    public bool DecreaseFXDataImmortalCount(UniSoundFX? sfx) => Pin(sfx, static buffer => buffer.DecreaseImmortalCount());

    /// <summary>Unloads the clips of music, which are long, unless somebody keeps or plays them. Other clips stay in the cache.</summary>
    public void ReleaseMusicSoundFX(UniSoundFX? sfx)
    {
        if (sfx is not { soundType: SoundType.Music }) return;
        foreach (UniSoundFX.SampleInfo sample in sfx.samples)
        {
            if (sample.buffer is { IsKept: false, IsPlaying: false } buffer) buffer.Unload();
        }
    }

    public void PostInit() => _soundBank?.PostLoaded();
    public void FreeMemory(UniSoundBuffer? buffer) => buffer?.Release();

    static bool Pin(UniSoundFX? sfx, Predicate<UniSoundBuffer> change)
    {
        bool any = false;
        foreach (UniSoundFX.SampleInfo sample in sfx?.samples ?? [])
        {
            if (sample.buffer != null) any |= change(sample.buffer);
        }
        return any;
    }
}
