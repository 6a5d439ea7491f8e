/*
 * Takes a snapshot of the playing sounds, their channels and the volumes, and applies it later.
 * Capture stores copies of the instances and, apart from them, one state for each valid channel;
 * the number of a clip's placement ties the two together. Apply restores the volumes, then handles
 * each captured sound by whether its id is still valid: GoOn sets the state of the channels it
 * still has, and PlayAgain starts it anew under its old id and then sets the states.
 */
using System;

namespace UniSound;

/// <summary>
/// Returns the id of the sound that was started. On 0, PlayAgain restores nothing further.
/// </summary>
public delegate int SndPlayFunc(int sfxID, PlaySettings? settings);
public delegate uint UserCaptureSndStateBlockProcFunc(object? userData, uint maxSizeInByte);
public delegate bool UserApplySndStateBlockProcFunc(object? userData, uint userDataSizeInByte);

/// <summary>Captures everything that sounds, and brings it back later.</summary>
sealed class SoundStates(UniSoundSystemCore core, SoundInstances sounds, UniSoundChannel[] channels)
{
    /// <summary><see cref="HSndErr.PART_OK"/> when the state of a channel could not be read.</summary>
    internal HSndErr Capture(UniSoundSystemCore.SystemStateBlock state, SystemStateType mask)
    {
        state.mask = mask;
        if ((mask & SystemStateType.Volume) != 0) core.Volumes.Capture(state);
        foreach (SoundFXInstance item in sounds.All)
        {
            if (item.m_instId == 0) continue;
            // The list is made as soon as anything plays, even if no sound passes the next test.
            // Apply leaves early only when it is null.
            state.sfxInstances ??= [];
            if (!state.Holds(item.m_soundType)) continue;
            // The copy has its own arrays of channels and placement numbers, so it still tells
            // what sounded where after the live instance has been cleared for another sound.
            SoundFXInstance copy = item.Clone();
            if ((mask & SystemStateType.Callback) == 0) copy.m_callback = null;
            state.sfxInstances.Add(copy);
        }
        HSndErr result = HSndErr.OK;
        foreach (UniSoundChannel channel in channels)
        {
            if (!channel.IsValid() || !state.Holds(channel.initParams.type)) continue;
            if (channel.GetState(out ChannelState told) == HSndErr.OK) (state.channelStates ??= []).Add(told);
            else result = HSndErr.PART_OK;
        }
        return result;
    }

    /// <summary>Sounds that still play go on as they were; the others start again. One that does not start stops no other.</summary>
    /// <param name="state">What was captured.</param>
    /// <param name="play">Plays a definition; null lets the sound engine do it.</param>
    /// <param name="playFile">Plays a file that no definition names; null likewise.</param>
    internal HSndErr Apply(UniSoundSystemCore.SystemStateBlock state, SndPlayFunc? play, Func<string, PlaySettings, int>? playFile)
    {
        // Volumes come first, so that the channels started below are written with the restored
        // factors.
        if ((state.mask & SystemStateType.Volume) != 0) core.Volumes.Apply(state);
        if (state.sfxInstances is not { } captured) return HSndErr.OK;

        foreach (SoundFXInstance item in sounds.All)
        {
            if (item.m_instId == 0 || !state.Holds(item.m_soundType) || !captured.Exists(other => other.m_instId == item.m_instId)) continue;
            if (core.StopSFXInstance(item, true) != HSndErr.OK) return HSndErr.OK;
        }
        HSndErr result = HSndErr.OK;
        foreach (SoundFXInstance sound in captured)
        {
            if (sound.m_instId == 0) continue;
            if (core.IsValid(sound.m_instId, SoundTypeMask.All)) GoOn(sound, state);
            else PlayAgain(sound, state, play, playFile, ref result);
        }
        return result;
    }

    static void GoOn(SoundFXInstance sound, UniSoundSystemCore.SystemStateBlock state)
    {
        for (int i = 0; i < sound.m_channelNum; i++)
        {
            // ChannelAt compares the captured placement number with the channel's present one, so
            // a channel that has passed to another clip is left alone. After that the index is
            // enough to find the state.
            if (sound.ChannelAt(i) is { } channel && state.channelStates?.Find(told => told.channelIndex == channel.channelIndex) is { } before)
                channel.SetState(before);
        }
    }

    void PlayAgain(
        SoundFXInstance sound, UniSoundSystemCore.SystemStateBlock state, SndPlayFunc? play, Func<string, PlaySettings, int>? playFile, ref HSndErr result)
    {
        var channelStates = new ChannelState?[sound.m_channelNum];
        for (int i = 0; i < channelStates.Length; i++) channelStates[i] = state.channelStates?.Find(told => told.channelUsedGUID == sound.m_channelUsedGUID[i]);
        // One missing state is enough to give up the sound, and the result stays as it was. A
        // sound captured without channels passes, since its array is empty.
        if (Array.Exists(channelStates, static told => told == null)) return;

        var settings = new PlaySettings
        {
            reuseInstId = sound.m_instId,
            type = sound.m_soundType,
            userdata = sound.m_userData,
            tag = sound.m_tag,
            time = sound.m_timeOffset,
            loop = sound.m_loop,
            callback = sound.m_callback,
        };
        if (sound.m_is3D) (settings.position, settings.range) = (new(sound.m_x, sound.m_y, sound.m_z), new(sound.m_minDist, sound.m_maxDist));
        int id;
        if (sound is { m_dynamicSfx: { } file, m_dynamicSfxParams: { } told })
        {
            // A file keeps the settings stored with it, its loop, time and range among them. Only
            // the id, the callback and, for a sound in 3D, the last position replace them.
            settings = told with { reuseInstId = sound.m_instId, callback = sound.m_callback, position = settings.position ?? told.position };
            if (playFile != null) id = playFile(file.GetDataPath(), settings);
            else result = core.PlaySourceFile(file.GetDataPath(), out id, settings);
        }
        else if (play != null) id = play(sound.m_soundFXId, settings);
        else result = core.Play(sound.m_soundFXId, out id, settings);
        if (id == 0 || sounds.Find(sound.m_instId, SoundTypeMask.All) is not { } started) return;
        // Hidden is not carried over: Asked with Hidden, 5, becomes Asked, 1.
        started.m_pauses = sound.m_pauses & ~PauseReasons.Hidden;
        // The states go on after the start, which has just written the settings of the play. The
        // new play may have another number of channels: with 3 captured and 2 started, the third
        // state is dropped.
        for (int i = 0; i < Math.Min(channelStates.Length, started.m_channelNum); i++) started.ChannelAt(i)?.SetState(channelStates[i]!);
    }
}
