namespace UniSound;

/// <summary>The volume of one kind of sound, which may be on its way to another.</summary>
public sealed class SFXVolumeFader
{
    /// <summary>The volume that was set by the user; fades don't change it.</summary>
    public float baseVolume = 1;
    public float curVolume = 1;
    public float targetVolumeToFade = 1;
    public float startVolumeToFade = 1;
    public float timeVolumeToFade;
    /// <summary>Seconds that are left.</summary>
    public float timeVolumeFaded;
    public bool isFadingVolume;
    public bool stopWhenFinished;
    public bool notify;

    /// <summary>Where the volume returns to after a speech that has turned it down; null without one.</summary>
    internal float? volumeAfterSpeech;

    /// <summary>The sounds end with the fade.</summary>
    internal bool isFadingOut => isFadingVolume && stopWhenFinished;
    /// <summary>Where the volume is once the fade has ended.</summary>
    internal float destination => isFadingVolume ? targetVolumeToFade : curVolume;

    public SFXVolumeFader Clone() => (SFXVolumeFader)MemberwiseClone();

    public void Reset()
    {
        baseVolume = curVolume = targetVolumeToFade = startVolumeToFade = 1;
        timeVolumeToFade = timeVolumeFaded = 0;
        isFadingVolume = stopWhenFinished = notify = false;
        volumeAfterSpeech = null;
    }

    internal void Begin(float target, float seconds)
    {
        (startVolumeToFade, targetVolumeToFade, isFadingVolume, volumeAfterSpeech) = (curVolume, target, true, null);
        timeVolumeToFade = timeVolumeFaded = seconds > 0 ? seconds : 1;
    }

    /// <summary>True in the step in which the fade ends.</summary>
    internal bool Step(float seconds)
    {
        float left = timeVolumeFaded;
        timeVolumeFaded = left - seconds;
        if (left > 0)
        {
            curVolume = startVolumeToFade + (1 - left / timeVolumeToFade) * (targetVolumeToFade - startVolumeToFade);
            return false;
        }
        (timeVolumeFaded, isFadingVolume, curVolume) = (0, false, targetVolumeToFade);
        return true;
    }
}
