using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using UniSound;
using ZUVovadar;

namespace GOActions;

/// <summary>Plays a sound when its object appears or when it is told to, keeps it loaded, and lets it follow the object.</summary>
public sealed class GOA_PlaySFX : GOA_IPlaySFX, ISpawnable
{
    static readonly Func<bool> s_get = static () => globalEnabled;
    static readonly Action<bool> s_set = static value => globalEnabled = value;
    static bool s_globalEnabled = true;

    /// <summary>More sounds, played by name.</summary>
    [Stored] GOU_AudioClipBank? m_audioClipBank;
    [Stored] string m_name = "";
    /// <summary>Seconds.</summary>
    [Stored] float m_delay;
    [Stored] bool m_preload = true, m_persistent = true, m_playAutomatically = true;
    /// <summary>Whether a new sound stops the one before. A loop is always stopped, as nobody could do so later.</summary>
    [Stored] bool m_solo;
    /// <summary>Loads a sound in the background, unless it is played as soon as the object appears.</summary>
    [Stored] bool m_async = true;
    /// <summary>Whether the fields below replace the settings in the definition of the sound.</summary>
    [Stored] bool m_overwriteSettings;
    [Stored] bool m_is3D;
    [Stored] SoundType m_type = SoundType.UnDefine;
    [Stored] bool m_loop;
    [Stored] float m_volume;
    HandleRef<SoundFXInstance> _sfxInstRef;
    int _sfxInstId;
    /// <summary>The sound that this component keeps loaded.</summary>
    string _persistentHold = "";

    /// <summary>One switch for the sounds of all these components.</summary>
    public static bool globalEnabled
    {
        get => s_globalEnabled;
        set
        {
            if (s_globalEnabled == value) return;
            s_globalEnabled = value;
            ULogFile.Shared.instance.Log("[GOA_PlaySFX] globalEnabled: {0}", value);
            // Banks that appeared while the sounds were off.
            try
            {
                foreach (GOU_AudioClipBank bank in FindObjectsOfType<GOU_AudioClipBank>()) bank.ReloadAllWhenNeeded();
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogError("Clips could not be loaded after the sounds were switched on: {0}", failure);
            }
        }
    }

    public static void ExportAPIs(Dataset? exports)
    {
        exports?.Set("API_get_globalEnabled", s_get);
        exports?.Set("API_set_globalEnabled", s_set);
    }

    public string soundName { get => m_name; set => m_name = value; }

    public override bool playAutomatically { get => m_playAutomatically; set => m_playAutomatically = value; }

    public override void Play()
    {
        if (!Play(m_name) && !string.IsNullOrEmpty(m_name) && UniSoundSystem.HasInitialized(out _)) TellMissing(m_name);
    }

    /// <summary>A sound of the bank, by either of its names, or that of a component on this object or below it.</summary>
    public override void PlayByName(string name)
    {
        if (!s_globalEnabled) return;
        if (string.IsNullOrEmpty(name) || name == m_name) Play();
        else if ((m_audioClipBank == null || m_audioClipBank.FindSound(name) is not { } sound || !Play(sound)) && !PlayBelow(name))
            TellMissing(name);
    }

    public override void Stop()
    {
        if (_sfxInstId > 0 && UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) sounds!.StopSound(_sfxInstId, true);
        Forget();
    }

    /// <summary>Also while the delay runs.</summary>
    public override bool IsPendingOrPlaying()
    {
        if (_sfxInstId <= 0) return false;
        if (UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) return sounds!.IsPostSoundPending(_sfxInstId) || !sounds.IsSoundFinished(_sfxInstId);
        Forget();
        return false;
    }

    /// <summary>In its pool the object is silent. A sound that ends by itself may do so.</summary>
    public void OnDespawned()
    {
        if (UniSoundSystem.HasInitialized(out UniSoundSystem? sounds) && sounds!.IsLooping(_sfxInstId)) Stop();
        // The next user of the object has nothing to do with it.
        Forget();
    }

    void Awake()
    {
        m_name ??= "";
        if (!UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) return;
        if (!m_overwriteSettings && sounds!.GetSFXInfo(sounds.GetSFXID(m_name)) is { } sound)
            (m_volume, m_loop, m_type, m_is3D) = (sound.samples.Length > 0 ? sound.samples[0].volume : 1, sound.IsLoop(), sound.soundType, sound.is3D);
        if (!m_preload || !s_globalEnabled || !sounds!.PrepareSoundFX(m_name, m_playAutomatically || !m_async)) return;
        if (m_persistent && sounds.AddSoundFXStrongRef(m_name)) _persistentHold = m_name;
    }

    void OnEnable()
    {
        if (_sfxInstId > 0 && UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) sounds!.Hide(_sfxInstId, false);
        if (!SpawnPool.currentPreloading && m_playAutomatically) Play();
    }

    /// <summary>A sound that ends by itself may do so; any other waits until the object is seen again.</summary>
    void OnDisable()
    {
        if (UniSoundSystem.HasInitialized(out UniSoundSystem? sounds) && sounds!.IsLooping(_sfxInstId)) sounds.Hide(_sfxInstId, true);
    }

    void Update()
    {
        if (!UniSoundSystem.HasInitialized(out UniSoundSystem? sounds))
        {
            Forget();
            enabled = false;
            return;
        }
        if (_sfxInstId > 0 && _sfxInstRef.refvalue?.m_instId != _sfxInstId) _sfxInstRef = sounds!.FindInstInfo(_sfxInstId).MakeRef();
        if (!_sfxInstRef.IsNull()) sounds!.UpdateFX3dPose(_sfxInstRef, transform.position, transform.rotation, false);
    }

    void OnDestroy()
    {
        if (UniSoundSystem.HasInitialized(out UniSoundSystem? sounds) && _persistentHold.Length > 0) sounds!.ReleaseSoundFXStrongRef(_persistentHold);
        _persistentHold = "";
        Stop();
    }

    /// <summary>True also while all these sounds are off: the name is not to blame then.</summary>
    bool Play(string name)
    {
        if (string.IsNullOrEmpty(name)) return false;
        if (!s_globalEnabled) return true;
        if (UniSoundSystem.sharedInstance is not { } sounds || !sounds.TryGetSFXID(name, out int sound)) return false;
        PlaySettings? settings = null;
        if (m_overwriteSettings) settings = new PlaySettings { type = m_type, position = m_is3D ? transform.position : null, volume = m_volume, loop = m_loop };
        int started = m_delay <= 0 ? sounds.Play(sound, settings) : sounds.PostSound(name, false, m_delay, settings, 1);
        // Without a free channel the one before is better than none.
        if (started == 0 && sounds.IsLooping(_sfxInstId)) return true;
        if (m_solo && _sfxInstId > 0 || sounds.IsLooping(_sfxInstId)) sounds.StopSound(_sfxInstId, true);
        _sfxInstId = started;
        return true;
    }

    static void TellMissing(string name) => ULogFile.Shared.instance.LogError("Play SFX with name '{0}' failed.", name);

    bool PlayBelow(string name)
    {
        using var others = GlobalBuffer<GOA_PlaySFX>.Get();
        GetComponentsInChildren(false, others);
        if (others.Find(other => other.m_name == name) is not { } found) return false;
        found.Play();
        return true;
    }

    void Forget() => (_sfxInstId, _sfxInstRef) = (0, default);
}
