using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>
/// The sound engine: fixed channels over the engine's audio sources, and the sounds that play on them. Fades of music, ducking and delays are
/// the business of <see cref="UniSoundSystem"/>, which owns it and steps it.
/// </summary>
public sealed partial class UniSoundSystemCore
{
    public const int ChannelCount = 132, InstanceCount = 198;
    const int SpeechChannels = 3;

    public delegate void SoundFXListener(SoundFXInstance? sfxInstance, SFXCallbackMsgType type, SoundFXNotifyInfo extraInfo);

    /// <summary>True spares the sound.</summary>
    public delegate bool SoundOperationFilter(SoundFXInstance inst);

    /// <param name="source">The source.</param>
    /// <param name="used">Its own place in the list while somebody has it for himself, else -1.</param>
    /// <param name="parent">Where it hangs when it is free.</param>
    public readonly record struct AudioSourceRef(AudioSource source, int used, Transform parent);

    /// <summary>Told of every start, pause and end of a pause.</summary>
    public static BetterEvent<SoundFXInstance, SFXCallbackMsgType> defaultSoundFXListener;
    static int __idGen = 10;

    readonly UniSoundChannel[] m_channels = new UniSoundChannel[ChannelCount];
    readonly SoundFXInstance[] m_sfxInstances = new SoundFXInstance[InstanceCount];
    readonly SoundSources _sources = new();
    readonly TaggedCounter m_taggedCounter = new();
    bool m_valid, m_playCurrentSoundImmutable;
    GESoundFXBank? m_sfxBank;

    public HSndErr Initialize(UniSoundSystem? reserve)
    {
        m_valid = true;
        for (int i = 0; i < ChannelCount; i++) m_channels[i] = new UniSoundChannel(this, TypeOfChannel(i), i);
        for (int i = 0; i < InstanceCount; i++) m_sfxInstances[i] = new SoundFXInstance();
        for (int i = 0; i < m_volumeConfig.Length; i++) m_volumeConfig[i] = new SFXVolumeFader();
        _sources.FindGroups();
        return HSndErr.OK;
    }

    public void Uninitialize()
    {
        m_sfxBank?.Uninitialize();
        m_sfxBank = null;
    }

    public void ManageSFXBank(GESoundFXBank? bank) => ManagerSoundBank(bank);

    public void ManagerSoundBank(GESoundFXBank? bank)
    {
        m_sfxBank = bank;
        bank?.PostInit();
    }

    public static int GenSFXInstID() => __idGen++;
    public static int GenSFXInstID(int useInstID) => useInstID != 0 ? useInstID : GenSFXInstID();

    public bool IsValid() => m_valid;
    public AudioMixerGroup? GetMixerGroup(MixerType type) => _sources.GroupOf(type);
    public UniSoundChannel? GetChannel(int id) => id is > 0 and < ChannelCount ? m_channels[id] : null;
    public UniSoundChannel? FindChannelByUsedID(int usedID) => usedID == -1 ? null : Array.Find(m_channels, channel => channel.GetUsedID() == usedID);
    public uint GetTaggedItemCount(uint tag) => m_taggedCounter.Get(tag);

    public int GetSFXID(string? name) => m_sfxBank?.GetSoundFXID(name) ?? 0;
    public UniSoundFX? GetFXInfo(int id) => m_sfxBank?.GetSoundFX(id);
    public GESoundFXBank? GetSFXBank() => m_sfxBank;

    public bool TryGetSFXID(string? name, out int id)
    {
        id = 0;
        return m_sfxBank != null && m_sfxBank.TryGetSoundFXID(name, out id);
    }

    public void MarkPlaySoundImmutable(bool flag) => m_playCurrentSoundImmutable = flag;
    public bool IsPlayCurrentSoundImmutable() => m_playCurrentSoundImmutable;

    public List<AudioSourceRef> GetAudioSourceContainer() => _sources.Slots;
    public AudioSource? GetFreeAudioSource() => _sources.FindFree();
    public AudioSource? AllocAudioSource(SoundType soundType) => _sources.Reserve(soundType);
    public bool FreeAudioSource(ref AudioSource? source) => _sources.GiveBack(ref source);
    public void BindMixer(AudioSource source, SoundType type) => _sources.Bind(source, type);

    public SoundFXInstance? FindSFXInstance(int id, SoundTypeMask type)
    {
        if (id == 0) return null;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId == id && ConstDefine.SoundTypeMaskMatch(item.m_soundType, type)) return item;
        }
        return null;
    }

    public SoundFXInstance? FindSFXInstanceItem(int id, SoundTypeMask typeMask) => FindSFXInstance(id, typeMask);
    public SoundFXInstance? FindEmptySFXInstance() => Array.Find(m_sfxInstances, static item => item.m_instId == 0);

    public List<SoundFXInstance>? GetAllSFXInstances(List<SoundFXInstance>? outList)
    {
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId != 0) (outList ??= []).Add(item);
        }
        return outList;
    }

    public bool IsValid(int sfxInstID, SoundTypeMask typeMask) => AnyChannel(FindSFXInstance(sfxInstID, typeMask), static channel => channel.IsValid());
    public bool IsPlaying(int sfxInstID, SoundTypeMask typeMask) => IsPlaying(FindSFXInstance(sfxInstID, typeMask));
    public bool IsPause(int sfxInstID, SoundTypeMask typeMask) => IsPause(FindSFXInstance(sfxInstID, typeMask));
    public bool IsPlaying(SoundFXInstance? item) => AnyChannel(item, static channel => channel.IsPlaying());
    public bool IsPause(SoundFXInstance? item) => AnyChannel(item, static channel => channel.IsValid() && !channel.IsPlaying());

    public bool IsPlaying(string? name, SoundTypeMask typeMask)
    {
        int id = GetSFXID(name);
        if (id == 0) return false;
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId != 0 && item.m_soundFXId == id && ConstDefine.SoundTypeMaskMatch(item.m_soundType, typeMask)) return true;
        }
        return false;
    }

    /// <summary>Once a frame.</summary>
    public HSndErr Update(float elapsedTime)
    {
        StepFaders(elapsedTime);
        foreach (SoundFXInstance item in m_sfxInstances)
        {
            if (item.m_instId != 0 && !item.m_destroied) Step(item);
        }
        return HSndErr.OK;
    }

    /// <summary>The sound takes its new place; channels that have ended leave it, and with the last one it ends.</summary>
    void Step(SoundFXInstance item)
    {
        bool moves = item.m_is3D && (item.m_hasSoundMoved || item.m_newFlag);
        for (int i = 0; i < item.m_channelNum;)
        {
            UniSoundChannel? channel = item.ChannelAt(i);
            if (moves && channel?.audioSource is { } source)
            {
                source.transform.position = new Vector3(item.m_x, item.m_y, item.m_z);
                moves = false;
            }
            channel?.Update();
            if (channel is { valid: true }) i++;
            else item.Unlist(i);
        }
        item.m_hasSoundMoved = item.m_newFlag = false;
        if (item.m_channelNum < 1) End(item, true, false);
    }

    /// <summary>A sound that has a place in the world moves there with the next step.</summary>
    public void UpdateSoundInstancePosition(int id, float x, float y, float z)
    {
        if (FindSFXInstance(id, SoundTypeMask.All) is not { m_is3D: true, m_soundType: not SoundType.Music } item) return;
        if (item.m_x == x && item.m_y == y && item.m_z == z) return;
        (item.m_x, item.m_y, item.m_z, item.m_hasSoundMoved) = (x, y, z, true);
    }

    static SoundType TypeOfChannel(int index) => index switch
    {
        0 => SoundType.Music,
        <= SpeechChannels => SoundType.Speech,
        SpeechChannels + 1 => SoundType.Ambient,
        _ => SoundType.Normal,
    };

    static bool AnyChannel(SoundFXInstance? item, Predicate<UniSoundChannel> match)
    {
        for (int i = 0; item != null && i < item.ListedChannels; i++)
        {
            if (item.ChannelAt(i) is { } channel && match(channel)) return true;
        }
        return false;
    }

    /// <summary>How many sounds with a tag play.</summary>
    public sealed class TaggedCounter
    {
        readonly uint[] m_arrayPart = new uint[32];
        readonly Dictionary<uint, uint> m_hashPart = [];

        public void Add(uint tag)
        {
            if (tag < m_arrayPart.Length) m_arrayPart[tag]++;
            else m_hashPart[tag] = Get(tag) + 1;
        }

        public void Remove(uint tag)
        {
            uint count = Get(tag);
            if (count == 0) return;
            if (tag < m_arrayPart.Length) m_arrayPart[tag]--;
            else if (count == 1) m_hashPart.Remove(tag);
            else m_hashPart[tag] = count - 1;
        }

        public uint Get(uint tag) => tag < m_arrayPart.Length ? m_arrayPart[tag] : m_hashPart.GetValueOrDefault(tag);
    }
}
