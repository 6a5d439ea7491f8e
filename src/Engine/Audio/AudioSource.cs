using System;

namespace Engine;

/// <summary>Plays a clip at the place of its object. Changes are heard from the end of the frame on, all together.</summary>
public sealed partial class AudioSource : Behaviour
{
    [Stored] AudioClip? _clip;

    public AudioClip? clip
    {
        get => _clip;
        set
        {
            if (ReferenceEquals(_clip, value)) return;
            Stop();
            _clip = value;
        }
    }

    public float volume { get; set => field = Math.Clamp(value, 0, 1); } = 1;
    /// <summary>-1 left, 1 right; for sounds without a place.</summary>
    public float pan { get; set => field = Math.Clamp(value, -1, 1); }
    /// <summary>0 is the most important. Kept for the program: all sources are mixed.</summary>
    public int priority { get; set; } = 128;
    /// <summary>Speed from -3 to 3; below 0 the clip plays backwards.</summary>
    public float pitch { get; set => field = Math.Clamp(value, -3, 3); } = 1;
    public bool loop { get; set; }
    public bool mute { get; set; }
    public bool playOnAwake { get; set; } = true;
    /// <summary>0: heard the same everywhere; 1: heard from its place.</summary>
    public float spatialBlend { get; set; }
    /// <summary>Kept without effect, like <see cref="postEffects"/>.</summary>
    public bool spatialize { get; set; }
    public bool postEffects { get; set; } = true;
    public float doppler { get; set; } = 1;
    public float minDistance { get; set; } = 1;
    public float maxDistance { get; set; } = 500;
    public AudioRolloffMode rolloff { get; set; }
    /// <summary>Volume by distance / <see cref="maxDistance"/>. Once set it decides, whatever <see cref="rolloff"/> says.</summary>
    public AnimationCurve? rolloffCurve { get; set; }
    /// <summary>By the same distance: 0 comes from one point, 1 from everywhere.</summary>
    public AnimationCurve? spreadCurve { get; set; }
    /// <summary>Null goes straight to the output.</summary>
    public AudioMixerGroup? output { get; set; }

    internal override void EngineEnable()
    {
        if (playOnAwake) Play();
    }

    internal override void EngineDisable() => Stop();
}
