using System;
using System.Collections.Generic;

namespace UniSound;

/// <summary>The sounds that play, in a fixed number of places. When all are taken, a new sound gets the place of the one that matters least.</summary>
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

    /// <summary>
    /// The place for a new sound: a free one, else that of the sound that matters least, the oldest first. Only sounds of the same kind and tag make
    /// room, and those of priority 0 never do.
    /// </summary>
    internal SoundFXInstance? Choose(SoundType soundType, uint tag)
    {
        SoundFXInstance? least = null;
        int leastPriority = 0;
        foreach (SoundFXInstance item in All)
        {
            if (item.m_instId == 0) return item;
            // While a sound is being ended, its listeners may ask for another one.
            if (item.m_destroied) continue;
            if (tag != 0 && item.m_tag != tag) continue;
            int live = 0, priority = 256;
            for (int i = 0; i < item.m_channelNum; i++)
            {
                if (item.ChannelAt(i) is not { } channel) continue;
                live++;
                priority = Math.Min(priority, channel.GetPriority());
            }
            if (live == 0) return item;
            if (soundType != SoundType.UnDefine && soundType != item.m_soundType) continue;
            // A higher number matters less.
            if (priority > leastPriority || priority == leastPriority && item.m_activeFrame < least?.m_activeFrame) (leastPriority, least) = (priority, item);
        }
        return least;
    }
}
