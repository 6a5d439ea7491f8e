/*
 * Multiplies a group's volume by those above it at each read of Gain, so 0.5 below 0.5 gives 0.25.
 */
namespace Engine;

public sealed partial class AudioMixerGroup : EngineObject
{
    readonly AudioMixerGroup? _above;

    internal AudioMixerGroup(AudioMixer mixer, string path, AudioMixerGroup? above)
    {
        (audioMixer, this.path, _above) = (mixer, path, above);
        // Without a slash LastIndexOf gives -1, and the whole path becomes the name.
        name = path[(path.LastIndexOf('/') + 1)..];
    }

    public AudioMixer audioMixer { get; }
    public string path { get; }
    public float volume { get; set; } = 1;

    /// <summary>With all groups above.</summary>
    internal float Gain => _above is { } above ? volume * above.Gain : volume;
}
