using System;
using System.Collections.Generic;

namespace UniSound;

/// <summary>The sounds that play, in a fixed number of places.</summary>
sealed class SoundInstances
{
    internal SoundFXInstance[] All { get; } = Array.ConvertAll(new int[UniSoundSystemCore.InstanceCount], static _ => new SoundFXInstance());

    internal SoundFXInstance? Find(int id, SoundTypeMask type)
    {
        if (id == 0) return null;
        foreach (SoundFXInstance item in All)
        {
            if (item.m_instId == id && ConstDefine.SoundTypeMaskMatch(item.m_soundType, type)) return item;
        }
        return null;
    }

    internal SoundFXInstance? FindEmpty() => Array.Find(All, static item => item.m_instId == 0);

    internal bool AnyOf(int soundId, SoundTypeMask type)
    {
        foreach (SoundFXInstance item in All)
        {
            if (item.m_instId != 0 && item.m_soundFXId == soundId && ConstDefine.SoundTypeMaskMatch(item.m_soundType, type)) return true;
        }
        return false;
    }

    internal List<SoundFXInstance>? ListPlaying(List<SoundFXInstance>? found)
    {
        foreach (SoundFXInstance item in All)
        {
            if (item.m_instId != 0) (found ??= []).Add(item);
        }
        return found;
    }

    /// <summary>The place for a new sound: a free one, or that of a sound that has just ended. There are more places than channels.</summary>
    internal SoundFXInstance? FindPlace() => FindEmpty() ?? Array.Find(All, static item => !item.m_destroied && !item.AnyChannel(static _ => true));
}
