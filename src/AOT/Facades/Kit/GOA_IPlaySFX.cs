using Engine;

namespace GOActions;

/// <summary>The component that plays a sound, for layers below the component kit.</summary>
public abstract class GOA_IPlaySFX : Behaviour
{
    public abstract bool playAutomatically { get; set; }
    public abstract void PlayByName(string name);
    public abstract void Play();
    public abstract void Stop();
    public abstract bool IsPendingOrPlaying();
}
