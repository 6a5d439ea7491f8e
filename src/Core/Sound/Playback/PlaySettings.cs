using Engine;

namespace UniSound;

/// <summary>How to play a sound. Null values are taken from the sound's definition.</summary>
public struct PlaySettings()
{
    /// <summary>The id that the sound gets; 0 for a new one.</summary>
    public int reuseInstId;
    public SoundType type = SoundType.UnDefine;
    /// <summary>In the world; with a valid range the sound is heard from there.</summary>
    public Vector3? position;
    /// <summary>The least and the greatest distance.</summary>
    public Vector2? range;
    public float? volume;
    public bool? loop;
    /// <summary>Seconds into the clip.</summary>
    public float time;
    public float? pitch;
    public float? pan;
    /// <summary>0, the most important, to 256.</summary>
    public int? priority;
    public object? userdata;
    public uint tag;
    /// <summary>The channel sets volume, pitch and the like only once, at the start.</summary>
    public bool immutable;
    public UniSoundSystemCore.SoundFXListener? callback;

    internal readonly bool IsPlaced => position != null && range is { } distances && IsRange(distances);

    internal static bool IsRange(Vector2 distances) => 0 < distances.x && distances.x < distances.y;
}

/// <summary>Tells a listener whether somebody called for the change, or the sound ended by itself.</summary>
public record struct SoundFXNotifyInfo(bool isManualNotify);
