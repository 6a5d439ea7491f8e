/*
 * Turns a request into clips on channels. Play looks up a definition in the bank and
 * PlaySourceFile loads a file; both also take a sound instance, which can end another sound. Each
 * clip then goes through the Play overload for buffers, which pairs a free channel with a free
 * audio source and numbers the placement. Fill gives the sound its id only after a clip was
 * placed, so a failed request leaves the instance free. Listeners run last.
 */
using System;
using Engine;
using Morvek.Base;

namespace UniSound;

// From a request to clips on channels.
partial class UniSoundSystemCore
{
    /// <summary>
    /// The last number given out, raised just before a clip starts, so the first clip gets 1.
    /// Stopping or pausing all sounds compares it with a sound's first number: if the call begins
    /// at 7 and a listener starts number 8, that sound is spared.
    /// </summary>
    int m_channelUseGUIDGen;

    /// <summary>Clips get rising numbers as they are placed on channels.</summary>
    internal int latestPlacement => m_channelUseGUIDGen;

    /// <summary>Plays a definition of the bank.</summary>
    public HSndErr Play(int fxid, out int sfxInstID, PlaySettings? settings)
    {
        sfxInstID = 0;
        if (m_sfxBank?.GetSoundFX(fxid) is not { } effect) return HSndErr.EPOINTER;
        if (TakeInstance(effect.soundType, settings?.tag ?? 0) is not { } item) return HSndErr.FAIL;

        item.Clear();
        item.m_is3D = effect.is3D;
        if (effect.is3D) (item.m_maxDist, item.m_minDist) = (effect.maxDist, effect.minDist);
        item.m_loop = settings?.loop ?? effect.IsLoop();
        SoundType type = effect.soundType;
        if (settings is { } told)
        {
            sfxInstID = told.reuseInstId;
            if (told.type != SoundType.UnDefine) type = told.type;
            item.m_pitch = told.pitch ?? 1;
            if (told.range is { } range && PlaySettings.IsRange(range)) (item.m_minDist, item.m_maxDist) = (range.x, range.y);
        }
        // Decides m_is3D anew from the position and the distances, so it must come after both
        // distances are set; without a position even a 3D definition plays unplaced.
        Place(item, settings?.position);

        HSndErr result = effect.mixType == SoundMixType.Blend ? StartAll(item, effect, type, settings) : StartOne(item, effect, type, settings);
        if (item.m_channelNum == 0) return result;
        item.m_soundFXId = fxid;
        Fill(item, sfxInstID, type, settings);
        // Read before the listeners run: one that stops the sound at once sets m_instId back to 0.
        sfxInstID = item.m_instId;
        NotifyStart(item);
        return result;
    }

    /// <summary>Plays a file without a definition.</summary>
    public HSndErr PlaySourceFile(string? fileName, out int sfxInstID, PlaySettings settings)
    {
        sfxInstID = 0;
        if (string.IsNullOrEmpty(fileName) || TakeInstance(settings.type, settings.tag) is not { } item) return HSndErr.FAIL;
        if (m_sfxBank?.LoadSound(fileName, false) is not { } buffer) return HSndErr.FAIL;
        item.Clear();
        item.m_is3D = settings.IsPlaced;
        if (item.m_is3D && settings.position is { } place) (item.m_x, item.m_y, item.m_z) = (place.x, place.y, place.z);
        if (Play(buffer, settings, out UniSoundChannel? channel, null) != HSndErr.OK) return HSndErr.FAIL;

        item.List(channel!);
        (item.m_soundFXId, item.m_loop) = (0, settings.loop ?? false);
        (item.m_dynamicSfx, item.m_dynamicSfxFileName, item.m_dynamicSfxParams) = (buffer, fileName, settings);
        Fill(item, settings.reuseInstId, settings.type, settings);
        sfxInstID = item.m_instId;
        NotifyStart(item);
        return HSndErr.OK;
    }

    /// <summary>Places one clip on a free channel of its kind; running ones are not taken over.</summary>
    public HSndErr Play(UniSoundBuffer? buffer, PlaySettings settings, out UniSoundChannel? channel, UniSoundChannel.SoundEventNotify_Callback? eventListener)
    {
        channel = null;
        if (buffer == null) return HSndErr.EPOINTER;
        if (FindEmptyChannel(settings.type) is not { } free || _sources.FindFree() is not { } source) return HSndErr.NO_FREE_CHANNEL;
        free.Release();
        source.clip = UniSoundSystem.assignClipToAudioSource is { } assign ? assign(buffer) : buffer.GetData();
        // Keeps the start within the clip: with a length of 5, 7 becomes 5 and -1 becomes 0.
        // Without a clip the length counts as 0.
        source.time = Math.Clamp(settings.time, 0, source.clip?.length ?? 0);
        (source.loop, source.volume, source.pan, source.priority, source.pitch) = (settings.loop ?? false, 0, 0, 128, 1);
        Place(source, settings);
        _sources.Bind(source, settings.type);
        free.Start(++m_channelUseGUIDGen, source, buffer, settings, eventListener);
        channel = free;
        return HSndErr.OK;
    }

    /// <summary>All samples of a blended effect sound at once.</summary>
    HSndErr StartAll(SoundFXInstance item, UniSoundFX effect, SoundType type, in PlaySettings? settings)
    {
        for (int i = 0; i < effect.sampleNum; i++) Start(item, effect.samples[i], type, settings, effect.samples[i].pan);
        // Needs m_channelNum to be 0 on entry, as it is compared with the number of samples: two
        // of three placed give PART_OK, none gives FAIL.
        if (item.m_channelNum == effect.sampleNum) return HSndErr.OK;
        return item.m_channelNum == 0 ? HSndErr.FAIL : HSndErr.PART_OK;
    }

    /// <summary>One sample, another than last time.</summary>
    HSndErr StartOne(SoundFXInstance item, UniSoundFX effect, SoundType type, in PlaySettings? settings)
    {
        UniSoundFX.SampleInfo sample = effect.samples[effect.nextChoose];
        effect.GenNextSampleRandom();
        return Start(item, sample, type, settings, settings is { } told ? told.pan : sample.pan) ? HSndErr.OK : HSndErr.FAIL;
    }

    /// <summary>
    /// Builds the settings of one clip from the sound, the request and the sample. A volume of 0 or
    /// less counts as not given: 0.5 replaces a sample's 0.8, while 0 leaves 0.8. A false return
    /// leaves the sound's list of channels unchanged.
    /// </summary>
    bool Start(SoundFXInstance item, UniSoundFX.SampleInfo sample, SoundType type, in PlaySettings? settings, float? pan)
    {
        var own = new PlaySettings
        {
            type = type,
            position = item.m_is3D ? new Vector3(item.m_x, item.m_y, item.m_z) : null,
            range = item.m_is3D ? new Vector2(item.m_minDist, item.m_maxDist) : null,
            volume = settings?.volume is > 0 and var volume ? volume : sample.volume,
            loop = item.m_loop,
            pitch = item.m_pitch,
            pan = pan,
            priority = settings?.priority ?? sample.priority,
            immutable = m_playCurrentSoundImmutable,
        };
        if (Play(sample.buffer, own, out UniSoundChannel? channel, null) != HSndErr.OK) return false;
        item.List(channel!);
        return true;
    }

    /// <summary>With a place and two distances that make sense, the sound is heard from there.</summary>
    static void Place(SoundFXInstance item, Vector3? position)
    {
        if (position is not { } place)
        {
            item.m_is3D = false;
            return;
        }
        (item.m_x, item.m_y, item.m_z) = (place.x, place.y, place.z);
        // Distances of 5 and 50 place the sound; 10 and 10, or a nearest distance below 0, leave
        // it unplaced.
        item.m_is3D = item.m_maxDist > item.m_minDist && item.m_minDist >= 0;
        if (!item.m_is3D) ULogFile.Shared.instance.Log("3D sound parameters are invalid! maxDist == minDist");
    }

    static void Place(AudioSource source, in PlaySettings settings)
    {
        // Sources serve one clip after another, so an unplaced clip must reset position and blend
        // too. The forced values below rely on IsPlaced being true only when position and range
        // are both given.
        bool isPlaced = settings.IsPlaced;
        source.transform.SetPositionAndRotation(isPlaced ? settings.position!.Value : Vector3.zero, Quaternion.identity);
        (source.spatialBlend, source.postEffects, source.spatialize) = (isPlaced ? 1 : 0, isPlaced, isPlaced);
        if (!isPlaced) return;
        (source.minDistance, source.maxDistance) = (settings.range!.Value.x, settings.range.Value.y);
        source.doppler = 0;
    }

    void Fill(SoundFXInstance item, int id, SoundType type, in PlaySettings? settings)
    {
        // An id other than 0 is kept, so a sound can return under its old one; 0 draws a new one.
        // From here on the instance counts as taken.
        item.m_instId = GenSFXInstID(id);
        (item.m_activeFrame, item.m_newFlag, item.m_soundType) = (Time.frameCount, true, type);
        (item.m_userData, item.m_callback, item.m_tag, item.m_timeOffset) = settings is { } told ? (told.userdata, told.callback, told.tag, told.time) : default;
        if (item.m_tag != 0) m_taggedCounter.Add(item.m_tag);
    }

    UniSoundChannel? FindEmptyChannel(SoundType type)
    {
        foreach (UniSoundChannel channel in m_channels)
        {
            if (channel.GetSoundType() == type && !channel.IsValid()) return channel;
        }
        return null;
    }

    /// <summary>A free one, else the one that matters least, which ends.</summary>
    SoundFXInstance? TakeInstance(SoundType type, uint tag)
    {
        SoundFXInstance? least = FindLowestPrioritySFXInstance(type, tag);
        // Its listener hears of the end. Stopping sets m_instId to 0, so the caller gets a free
        // instance.
        if (least != null && least.m_instId != 0) StopSFXInstance(least, true);
        return least;
    }

    /// <summary>
    /// Returns the first instance that is free or has no live channel; failing that, the sound with
    /// the highest key. With a tag, sounds of other tags are passed over. Null means that no sound
    /// may be ended.
    /// </summary>
    SoundFXInstance? FindLowestPrioritySFXInstance(SoundType soundType, uint tag)
    {
        SoundFXInstance? least = null;
        // A priority of 0 gives a key no higher than this, so a live sound with such a channel is
        // never chosen.
        long bestKey = int.MaxValue;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId == 0) return item;
            // Its listeners hear of its end just now, and may want another sound.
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
            // Priority fills the upper half, so the higher number ends first; the lower half grows
            // with age. At priority 128, a start in frame 100 gives 2147483547 there and one in
            // frame 900 gives 2147482747, so the older sound ends. On equal keys the first one
            // found stays chosen.
            long key = (long)priority << 32 | (uint)(int.MaxValue - item.m_activeFrame);
            if (key > bestKey) (bestKey, least) = (key, item);
        }
        return least;
    }

    /// <summary>
    /// The sound's own listener is called before the shared one, which hears of the start even when
    /// the sound has no listener.
    /// </summary>
    static void NotifyStart(SoundFXInstance item)
    {
        Notify(item.m_callback, item, SFXCallbackMsgType.Start, true);
        defaultSoundFXListener.Invoke(item, SFXCallbackMsgType.Start);
    }

    /// <summary>A listener that fails stops neither the sound nor what comes after it.</summary>
    static void Notify(SoundFXListener? listener, SoundFXInstance item, SFXCallbackMsgType type, bool isManual)
    {
        try
        {
            listener?.Invoke(item, type, new SoundFXNotifyInfo(isManual));
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }
}
