using System;

namespace UniSound;

// Ends, pauses, and their listeners. A listener may start the next sound: a call for all sounds means those that played when it began.
partial class UniSoundSystemCore
{
    public HSndErr StopSFXInstance(int sfxInstID, SoundTypeMask typeMask, bool notify) =>
        m_valid ? StopSFXInstance(FindSFXInstance(sfxInstID, typeMask), notify) : HSndErr.FAIL;

    public HSndErr StopSFXInstance(SoundFXInstance? item, bool notify)
    {
        if (item == null) return HSndErr.EPOINTER;
        if (item.m_instId == 0) return HSndErr.FAIL;
        if (item.m_destroied) return HSndErr.OK;
        HSndErr result = ForEachChannel(item, static channel => channel.Stop());
        End(item, notify, true);
        return result;
    }

    /// <param name="filtered">Spares sounds.</param>
    /// <param name="tag">0 stops all.</param>
    /// <param name="typeMask">The kinds to stop.</param>
    /// <param name="notify">Whether their listeners hear of it.</param>
    public HSndErr StopSFXInstance(SoundTypeMask typeMask, bool notify, SoundOperationFilter? filtered, uint tag) =>
        StopSFXInstance(typeMask, notify, filtered, tag, latestPlacement);

    /// <summary>Spares what began after the placement of that number.</summary>
    internal HSndErr StopSFXInstance(SoundTypeMask typeMask, bool notify, SoundOperationFilter? filtered, uint tag, int latest)
    {
        if (!m_valid) return HSndErr.FAIL;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (IsMeant(item, typeMask, tag, latest) && filtered?.Invoke(item) != true) StopSFXInstance(item, notify);
        }
        return HSndErr.OK;
    }

    public HSndErr PauseSFXInstance(int sfxInstID, bool pause, SoundTypeMask typeMask, bool notify)
    {
        if (!m_valid) return HSndErr.FAIL;
        SoundFXInstance? item = FindSFXInstance(sfxInstID, typeMask);
        return pause ? PauseSFXInstance(item, notify) : ResumeSFXInstance(item, notify);
    }

    public HSndErr PauseSFXInstance(SoundTypeMask typeMask, bool pause, bool notify, uint tag)
    {
        if (!m_valid) return HSndErr.FAIL;
        int latest = latestPlacement;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (!IsMeant(item, typeMask, tag, latest)) continue;
            if (pause) PauseSFXInstance(item, notify);
            else ResumeSFXInstance(item, notify);
        }
        return HSndErr.OK;
    }

    public HSndErr PauseSFXInstance(SoundFXInstance? inst, bool notify) => Pause(inst, notify, static channel => channel.Pause(), SFXCallbackMsgType.Pause);
    public HSndErr ResumeSFXInstance(SoundFXInstance? inst, bool notify) => Pause(inst, notify, static channel => channel.Resume(), SFXCallbackMsgType.Resume);

    public HSndErr Suspend() => PauseSFXInstance(SoundTypeMask.All, true, false, 0);
    public HSndErr Resume() => PauseSFXInstance(SoundTypeMask.All, false, false, 0);

    /// <summary>Ends every sound that somebody listens to, but for paused ones.</summary>
    public HSndErr TerminateCallbackSFXInstance(bool clearCallback)
    {
        int latest = latestPlacement;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_callback == null || !IsMeant(item, SoundTypeMask.All, 0, latest) || IsPause(item)) continue;
            if (clearCallback) item.m_callback = null;
            StopSFXInstance(item, true);
        }
        return HSndErr.OK;
    }

    /// <param name="channels">Their numbers; null means all.</param>
    /// <param name="pause">False lets them go on.</param>
    public HSndErr PauseChannel(int[]? channels, bool pause)
    {
        if (!m_valid) return HSndErr.FAIL;
        int tried = 0, done = 0;
        for (int i = 0; i < (channels?.Length ?? ChannelCount); i++)
        {
            int number = channels?[i] ?? i;
            if (number is < 0 or >= ChannelCount || !m_channels[number].IsValid()) continue;
            tried++;
            if ((pause ? m_channels[number].Pause() : m_channels[number].Resume()) == HSndErr.OK) done++;
        }
        return Sum(tried, done);
    }

    HSndErr Pause(SoundFXInstance? item, bool notify, Func<UniSoundChannel, HSndErr> change, SFXCallbackMsgType message)
    {
        if (item == null) return HSndErr.EPOINTER;
        if (item.m_instId == 0) return HSndErr.FAIL;
        HSndErr result = ForEachChannel(item, change);
        if (!notify || result < 0 || item.m_channelNum == 0) return result;
        Notify(item.m_callback, item, message, true);
        defaultSoundFXListener.Invoke(item, message);
        return result;
    }

    /// <summary>
    /// Frees the sound. Its listener runs while it is being ended, so that it can do anything but end it again.
    /// </summary>
    void End(SoundFXInstance item, bool notify, bool isManual)
    {
        item.m_destroied = true;
        if (item.m_tag != 0) m_taggedCounter.Remove(item.m_tag);
        SoundFXListener? listener = item.m_callback;
        (item.m_callback, item.m_tag) = (null, 0);
        if (notify) Notify(listener, item, SFXCallbackMsgType.Stop, isManual);
        // The clip of a file stays in the cache until a sweep finds it unused.
        (item.m_dynamicSfx, item.m_dynamicSfxFileName, item.m_dynamicSfxParams, item.m_userData) = (null, "", null, null);
        (item.m_instId, item.m_activeFrame, item.m_pitch, item.m_destroied) = (0, -1, 1, false);
    }

    static HSndErr ForEachChannel(SoundFXInstance item, Func<UniSoundChannel, HSndErr> change)
    {
        int tried = 0, done = 0;
        for (int i = 0; i < item.m_channelNum; i++)
        {
            if (item.ChannelAt(i) is not { } channel) continue;
            tried++;
            if (change(channel) == HSndErr.OK) done++;
        }
        return Sum(tried, done);
    }

    static HSndErr Sum(int tried, int done) => done == tried ? HSndErr.OK : done == 0 ? HSndErr.FAIL : HSndErr.PART_OK;

    static bool IsMeant(SoundFXInstance item, SoundTypeMask mask, uint tag, int latest) => item.m_instId != 0 && item.m_channelUsedGUID[0] <= latest
        && (tag == 0 || item.m_tag == tag) && ConstDefine.SoundTypeMaskMatch(item.m_soundType, mask);
}
