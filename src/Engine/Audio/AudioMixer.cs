using System.Collections.Generic;

namespace Engine;

/// <summary>Groups of sources whose volumes are set together. A group below another is turned down with it.</summary>
public sealed class AudioMixer : EngineObject
{
    readonly List<AudioMixerGroup> _groups = [];

    public IReadOnlyList<AudioMixerGroup> groups => _groups;

    /// <summary>By its whole path, such as "Master/Music"; null when there is none.</summary>
    public AudioMixerGroup? FindGroup(string path) => _groups.Find(group => group.path == path);

    /// <summary>Groups above others come first.</summary>
    internal AudioMixerGroup Add(string path, float volume)
    {
        int cut = path.LastIndexOf('/');
        var group = new AudioMixerGroup(this, path, cut < 0 ? null : FindGroup(path[..cut])) { volume = volume };
        _groups.Add(group);
        return group;
    }
}

public sealed class AudioMixerGroup : EngineObject
{
    readonly AudioMixerGroup? _above;

    internal AudioMixerGroup(AudioMixer mixer, string path, AudioMixerGroup? above)
    {
        (audioMixer, this.path, _above) = (mixer, path, above);
        name = path[(path.LastIndexOf('/') + 1)..];
    }

    public AudioMixer audioMixer { get; }
    public string path { get; }
    public float volume { get; set => field = value.Or(field); } = 1;

    /// <summary>The product of this volume and those of all groups above.</summary>
    internal float Gain => _above is { } above ? volume * above.Gain : volume;
}
