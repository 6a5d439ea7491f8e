/*
 * Makes the audio sources below one parent, hands them out and routes them to the groups of the
 * mixer. FindGroups fills the table that GroupOf and Bind read, so it has to run before a source
 * can get a group. A source is taken in one of two ways: Reserve marks its slot until GiveBack
 * clears the mark, while one from FindFree counts as taken only once it plays or has a clip.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>The audio sources of the sound system and the groups of its mixer.</summary>
sealed class SoundSources
{
    const string MixerPath = "Default/Sound/AudioMixer";

    static readonly (MixerType Type, string Path)[] s_groups =
    [
        (MixerType.Music, "Master/Music"), (MixerType.Ambient, "Master/Ambient"), (MixerType.SFX, "Master/SFX"), (MixerType.UI, "Master/UI"),
        (MixerType.Speech, "Master/Speech"),
    ];

    /// <summary>
    /// Null until FindGroups has loaded the mixer. It is indexed by MixerType, and the entry for
    /// None stays null because s_groups has no path for it.
    /// </summary>
    AudioMixerGroup?[]? _groups;

    internal List<UniSoundSystemCore.AudioSourceRef> Slots { get; } = [];

    /// <summary>Without the mixer, sources keep whatever group they have.</summary>
    internal void FindGroups()
    {
        if (Resources.Load<AudioMixer>(MixerPath) is not { } mixer) return;
        _groups = new AudioMixerGroup?[(int)MixerType._Count];
        foreach (var (type, path) in s_groups) _groups[(int)type] = mixer.FindGroup(path);
    }

    /// <summary>Sources that hang under the sound system; those that it has already are used again.</summary>
    internal void Make(Transform parent, int count)
    {
        for (int i = 0; i < count; i++)
        {
            string name = $"{i}_[Channel]";
            Transform place = parent.Find(name) is { } known && known != null ? known : new GameObject(name).transform;
            place.SetParent(parent);
            AudioSource source = EngineUtils.RequireComponent<AudioSource>(place.gameObject)!;
            source.playOnAwake = false;
            source.rolloff = AudioRolloffMode.Logarithmic;
            source.spreadCurve = new AnimationCurve(new Keyframe(0.05f, 1), new Keyframe(0.2f, 0), new Keyframe(1, 0));
            source.rolloffCurve = new AnimationCurve(new Keyframe(0.4f, 1), new Keyframe(0.85f, 0.15f, -1, -1), new Keyframe(1, 0.1f));
            Slots.Add(new UniSoundSystemCore.AudioSourceRef(source, -1, parent));
        }
    }

    internal AudioMixerGroup? GroupOf(MixerType type) => _groups?[(int)type];

    /// <summary>Sounds without a place belong to the screen, not to the world.</summary>
    internal void Bind(AudioSource source, SoundType type)
    {
        if (_groups == null) return;
        // The source's spatialize is read at this moment, so it has to be set before the call for
        // a normal sound to reach the right group.
        source.output = type switch
        {
            SoundType.Normal => _groups[(int)(source.spatialize ? MixerType.SFX : MixerType.UI)],
            SoundType.Music => _groups[(int)MixerType.Music],
            SoundType.Speech => _groups[(int)MixerType.Speech],
            SoundType.Ambient => _groups[(int)MixerType.Ambient],
            _ => null,
        };
    }

    /// <summary>
    /// Nothing is marked here: a second call before the source plays or gets a clip returns the
    /// same one.
    /// </summary>
    internal AudioSource? FindFree() => FindFreeSlot() is >= 0 and int free ? Slots[free].source : null;

    internal AudioSource? Reserve(SoundType type)
    {
        int free = FindFreeSlot();
        if (free < 0) return null;
        // A slot in use holds its own index, so slot 3 has used = 3, and -1 means not reserved.
        Slots[free] = Slots[free] with { used = free };
        Bind(Slots[free].source, type);
        return Slots[free].source;
    }

    internal bool GiveBack(ref AudioSource? source)
    {
        if (source == null) return false;
        for (int i = 0; i < Slots.Count; i++)
        {
            var slot = Slots[i];
            // Only a reserved slot matches. A source that came from FindFree is refused with false
            // and left as it is.
            if (slot.used != i || slot.source != source) continue;
            if (source.isPlaying) source.Stop();
            (source.output, source.clip) = (null, null);
            source.transform.SetParentAndReset(slot.parent);
            Slots[i] = slot with { used = -1 };
            source = null;
            return true;
        }
        return false;
    }

    int FindFreeSlot()
    {
        for (int i = 0; i < Slots.Count; i++)
        {
            var (source, used, _) = Slots[i];
            // A paused source does not play but keeps its clip, so without the test of the clip it
            // would be handed out a second time.
            if (used < 0 && !source.isPlaying && source.clip == null) return i;
        }
        return -1;
    }
}
