using System;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>One sound that plays: a definition or a file, on one channel or on several at once. Reused; its id is 0 while it is free.</summary>
public sealed class SoundFXInstance : IRefable
{
    internal const int MostChannels = 10;

    /// <summary>The definition; 0 for a file.</summary>
    public int m_soundFXId;
    public UniSoundBuffer? m_dynamicSfx;
    public string m_dynamicSfxFileName = "";
    public PlaySettings? m_dynamicSfxParams;
    public int m_instId;
    public int m_activeFrame = -1;
    /// <summary>The numbers of the clips' placements on channels. -1 ends the list.</summary>
    public int[] m_channelUsedGUID = new int[MostChannels];
    public float m_maxDist, m_minDist;
    public float m_x, m_y, m_z;
    public object? m_userData;
    public UniSoundSystemCore.SoundFXListener? m_callback;
    public int m_channelNum;
    public bool m_hasSoundMoved;
    public bool m_is3D, m_loop;
    public bool m_newFlag;
    public SoundType m_soundType;
    /// <summary>Whether the sound is being ended: its listeners can't end it again.</summary>
    public bool m_destroied;
    /// <summary>The news that its listeners are being told, a bit for each <see cref="SFXCallbackMsgType"/>.</summary>
    internal int m_toldNow;
    internal PauseReasons m_pauses;
    public uint m_tag;
    public float m_timeOffset;
    public float m_pitch = 1;

    UniSoundChannel?[] _channels = new UniSoundChannel?[MostChannels];

    public SoundFXInstance() => Array.Fill(m_channelUsedGUID, -1);

    public ID64 GetRefID() => m_instId;

    public SoundFXInstance Clone()
    {
        var copy = (SoundFXInstance)MemberwiseClone();
        copy.m_channelUsedGUID = (int[])m_channelUsedGUID.Clone();
        copy._channels = (UniSoundChannel?[])_channels.Clone();
        copy.m_dynamicSfxFileName = "";
        return copy;
    }

    /// <summary>The channel at that index, or null when it has ended or plays another clip now.</summary>
    internal UniSoundChannel? ChannelAt(int place) => _channels[place] is { } channel && channel.GetUsedID() == m_channelUsedGUID[place] ? channel : null;

    internal int ListedChannels
    {
        get
        {
            int end = Array.IndexOf(m_channelUsedGUID, -1);
            return end < 0 ? MostChannels : end;
        }
    }

    internal bool AnyChannel(Predicate<UniSoundChannel> match)
    {
        for (int i = 0; i < ListedChannels; i++)
        {
            if (ChannelAt(i) is { } channel && match(channel)) return true;
        }
        return false;
    }

    internal HSndErr ForEachChannel(Func<UniSoundChannel, HSndErr> change)
    {
        int tried = 0, done = 0;
        for (int i = 0; i < m_channelNum; i++)
        {
            if (ChannelAt(i) is not { } channel) continue;
            tried++;
            if (change(channel) == HSndErr.OK) done++;
        }
        return ResultOf(tried, done);
    }

    /// <summary>The result of a change that was tried on several channels.</summary>
    internal static HSndErr ResultOf(int tried, int done) => done == tried ? HSndErr.OK : done == 0 ? HSndErr.FAIL : HSndErr.PART_OK;

    internal void SetVolume(float volume)
    {
        for (int i = 0; i < m_channelNum; i++) ChannelAt(i)?.SetVolume(volume);
    }

    internal void SetPitch(float pitch)
    {
        for (int i = 0; i < m_channelNum; i++) ChannelAt(i)?.SetPitch(pitch);
    }

    /// <param name="place">Where the sound is heard from, from the next step on.</param>
    /// <param name="rotation">Null leaves the sources as they are.</param>
    /// <param name="immediately">Moves the sources now; false comes back when there were none.</param>
    internal bool MoveTo(Vector3 place, Quaternion? rotation, bool immediately)
    {
        (m_x, m_y, m_z, m_hasSoundMoved) = (place.x, place.y, place.z, true);
        if (!immediately) return true;
        bool any = false;
        for (int i = 0; i < m_channelNum; i++)
        {
            if (ChannelAt(i)?.audioSource is not { } source) continue;
            source.transform.SetPositionAndRotation(place, rotation ?? source.transform.rotation);
            any = true;
        }
        return any;
    }

    internal void List(UniSoundChannel channel)
    {
        (_channels[m_channelNum], m_channelUsedGUID[m_channelNum]) = (channel, channel.GetUsedID());
        if (++m_channelNum < MostChannels) m_channelUsedGUID[m_channelNum] = -1;
    }

    internal void Unlist(int place)
    {
        for (int i = place; i < MostChannels - 1; i++) (_channels[i], m_channelUsedGUID[i]) = (_channels[i + 1], m_channelUsedGUID[i + 1]);
        (_channels[^1], m_channelUsedGUID[^1]) = (null, -1);
        m_channelNum--;
    }

    /// <summary>Prepares the instance for its next use.</summary>
    internal void Clear()
    {
        Array.Fill(m_channelUsedGUID, -1);
        Array.Clear(_channels);
        (m_instId, m_activeFrame, m_channelNum, m_pitch, m_toldNow, m_pauses) = (0, -1, 0, 1, 0, PauseReasons.None);
    }
}
