/*
 * Takes a snapshot of volumes, sounds and channels, and restores it. Capture copies what the mask
 * asks for into a block; Apply runs the user's callback, puts the volumes back and then goes
 * through the captured sounds. One whose id still has a valid channel gets its channel states back
 * through BringBack, another is started by PlayAgain. Sounds and channel states lie in separate
 * lists, joined again by placement number or channel index.
 */
using System;
using System.Collections.Generic;

namespace UniSound;

/// <summary>
/// Must return 0 when nothing started, and must start the sound under reuseInstId, since PlayAgain
/// then looks it up by the old id.
/// </summary>
public delegate int SndPlayFunc(int sfxID, PlaySettings? settings);
public delegate uint UserCaptureSndStateBlockProcFunc(object? userData, uint maxSizeInByte);
public delegate bool UserApplySndStateBlockProcFunc(object? userData, uint userDataSizeInByte);

partial class UniSoundSystemCore
{
    /// <summary>What sounded at some moment, to be brought back later.</summary>
    public sealed class SystemStateBlock
    {
        public SystemStateType mask;
        public List<ChannelState>? channelStates;
        /// <summary>
        /// Null when nothing sounded at the capture; Apply then brings back no sounds.
        /// </summary>
        public List<SoundFXInstance>? sfxInstances;
        /// <summary>
        /// Indexed by SoundType; null marks a kind that was not captured, whose volume Apply leaves
        /// as it is.
        /// </summary>
        public readonly SFXVolumeFader?[] volumeConfig = new SFXVolumeFader?[(int)SoundType.Num];
        public byte[]? userBuffer;
        public uint userBufferSizeInByte;
    }

    public static SystemStateBlock AllocStateBlock() => new();

    /// <summary><see cref="HSndErr.PART_OK"/> when some channel would not tell its state.</summary>
    public HSndErr Capture(SystemStateBlock state, SystemStateType mask, UserCaptureSndStateBlockProcFunc? userCaptureFunc)
    {
        // The lists of the block are added to and not emptied, so each capture needs a fresh
        // block.
        state.mask = mask;
        if ((mask & SystemStateType.Volume) != 0)
        {
            for (SoundType type = 0; type < SoundType.Num; type++)
            {
                if (Holds(mask, type)) state.volumeConfig[(int)type] = Fader(type).Clone();
            }
        }
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId == 0) continue;
            state.sfxInstances ??= [];
            if (!Holds(mask, item.m_soundType)) continue;
            // A copy, since the live instance is wiped when its sound ends and then serves
            // another.
            SoundFXInstance copy = item.Clone();
            if ((mask & SystemStateType.Callback) == 0) copy.m_callback = null;
            state.sfxInstances.Add(copy);
        }
        HSndErr result = HSndErr.OK;
        foreach (UniSoundChannel channel in m_channels)
        {
            if (!channel.IsValid() || !Holds(mask, channel.initParams.type)) continue;
            // A state that is missing here later keeps PlayAgain from starting the whole sound.
            if (channel.GetState(out ChannelState told) == HSndErr.OK) (state.channelStates ??= []).Add(told);
            else result = HSndErr.PART_OK;
        }
        return result;
    }

    /// <summary>Sounds that still play go on as they were; the others start again. One that does not start stops no other.</summary>
    public HSndErr Apply(SystemStateBlock stateBlock, SndPlayFunc? userPlayFunc, UserApplySndStateBlockProcFunc? userApplyFunc)
    {
        userApplyFunc?.Invoke(stateBlock.userBuffer, stateBlock.userBufferSizeInByte);
        for (int i = 0; i < m_volumeConfig.Length && (stateBlock.mask & SystemStateType.Volume) != 0; i++)
        {
            // A copy: the block may be applied again.
            if (Holds(stateBlock.mask, (SoundType)i) && stateBlock.volumeConfig[i] is { } fader) m_volumeConfig[i] = fader.Clone();
        }
        // Tells the channels in use that the faders behind their volume were replaced.
        if ((stateBlock.mask & SystemStateType.Volume) != 0) Dirty(ChannelPropertyChangeFlag.VolumeChangedBit);
        if (stateBlock.sfxInstances is not { } captured) return HSndErr.OK;

        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId == 0 || !Holds(stateBlock.mask, item.m_soundType) || !captured.Exists(other => other.m_instId == item.m_instId)) continue;
            if (StopSFXInstance(item, true) != HSndErr.OK) return HSndErr.OK;
        }
        HSndErr result = HSndErr.OK;
        foreach (SoundFXInstance sound in captured)
        {
            if (sound.m_instId == 0) continue;
            if (IsValid(sound.m_instId, SoundTypeMask.All)) BringBack(sound, stateBlock);
            else PlayAgain(sound, stateBlock, userPlayFunc, ref result);
        }
        return result;
    }

    void PlayAgain(SoundFXInstance sound, SystemStateBlock block, SndPlayFunc? play, ref HSndErr result)
    {
        // States are found by placement number, and one missing state is enough to give the sound
        // up: with numbers 12 and 13, a block that holds just 12 starts nothing.
        var states = new ChannelState?[sound.m_channelNum];
        for (int i = 0; i < states.Length; i++) states[i] = block.channelStates?.Find(state => state.channelUsedGUID == sound.m_channelUsedGUID[i]);
        if (Array.Exists(states, static state => state == null)) return;

        var settings = new PlaySettings
        {
            reuseInstId = sound.m_instId, type = sound.m_soundType, userdata = sound.m_userData, tag = sound.m_tag, time = sound.m_timeOffset, callback = sound.m_callback,
        };
        if (sound.m_is3D) (settings.position, settings.range) = (new(sound.m_x, sound.m_y, sound.m_z), new(sound.m_minDist, sound.m_maxDist));
        int id;
        if (play != null) id = play(sound.m_soundFXId, settings);
        else result = Play(sound.m_soundFXId, out id, settings);
        if (id == 0 || FindSFXInstance(sound.m_instId, SoundTypeMask.All) is not { } started) return;
        // The new start may get fewer or more channels than before; of three states and two
        // channels, the first two are paired in order.
        for (int i = 0; i < Math.Min(states.Length, started.m_channelNum); i++) started.ChannelAt(i)?.SetState(states[i]!);
    }

    static void BringBack(SoundFXInstance sound, SystemStateBlock block)
    {
        // Pairs by channel index, unlike PlayAgain; a channel without a captured state is left
        // alone.
        for (int i = 0; i < sound.m_channelNum; i++)
        {
            if (sound.ChannelAt(i) is { } channel && block.channelStates?.Find(state => state.channelIndex == channel.channelIndex) is { } state) channel.SetState(state);
        }
    }

    /// <summary>
    /// The bits for a kind must have the same values in both enums, since the cast changes only the
    /// type.
    /// </summary>
    static bool Holds(SystemStateType mask, SoundType type) => ((SystemStateType)ConstDefine.SoundTypeToMask(type) & mask) != 0;
}
