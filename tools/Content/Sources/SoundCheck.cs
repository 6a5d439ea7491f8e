using System;
using System.Collections.Generic;
using System.Xml;
using UniSound;

namespace Content;

/// <summary>Checks definitions of sounds. The game goes by the place of an element, not by its name, and passes over much in silence.</summary>
/// <param name="folder">Where the files lie; "" when the document does not say.</param>
/// <param name="hasAsset">Whether there is an asset of this path.</param>
sealed class SoundCheck(string folder, Predicate<string> hasAsset)
{
    /// <summary>Sounds lie in the root, and samples in them.</summary>
    const int Sound = 1, Sample = 2;

    /// <summary>What the game reads of the elements of each level.</summary>
    static readonly Dictionary<string, Type>[] s_attributes =
    [
        new() { ["FolderName"] = typeof(string) },
        new()
        {
            ["SFXName"] = typeof(string), ["SampleNum"] = typeof(int), ["MixType"] = typeof(SoundMixType), ["SoundType"] = typeof(SoundType),
            ["MinDist"] = typeof(int), ["MaxDist"] = typeof(int),
        },
        new()
        {
            ["FileName"] = typeof(string), ["PlayType"] = typeof(SoundPlayType), ["Volume"] = typeof(float), ["Pan"] = typeof(float),
            ["Priority"] = typeof(int), ["Probability"] = typeof(int), ["Length"] = typeof(float),
        },
    ];

    /// <summary>Large and small letters are the same to the game.</summary>
    readonly HashSet<string> _names = new(StringComparer.OrdinalIgnoreCase);
    int _samples;

    /// <summary>What is wrong at the reader's place. It has to come by each part of the document, in their order.</summary>
    internal IEnumerable<string> FindFaults(XmlReader reader)
    {
        int level = reader.Depth;
        if (level == Sound && _samples == 0 && reader.NodeType == XmlNodeType.EndElement) yield return "the sound before this has no samples";
        if (level >= s_attributes.Length || reader.NodeType != XmlNodeType.Element) yield break;
        string? fault = level == Sound ? CheckSound(reader) : level == Sample ? CheckSample(reader.GetAttribute("FileName")) : null;
        if (fault != null) yield return fault;
        while (reader.MoveToNextAttribute())
        {
            if (!s_attributes[level].TryGetValue(reader.Name, out Type? type))
                yield return $"there is no attribute '{reader.Name}', only {string.Join(", ", s_attributes[level].Keys)}";
            else if (reader.Value != "" && SoundRules.Parse(type, reader.Value) == null)
                yield return $"{reader.Name}=\"{reader.Value}\" should be {SoundRules.Describe(type)}";
        }
    }

    string? CheckSound(XmlReader reader)
    {
        _samples = 0;
        if (reader.GetAttribute("SFXName") is not { Length: > 0 } name) return "the sound has no SFXName";
        if (!_names.Add(name)) return $"there is another sound '{name}' before this one";
        return reader.IsEmptyElement ? $"the sound '{name}' has no samples" : null;
    }

    string? CheckSample(string? file)
    {
        _samples++;
        // The others beyond it need no words of their own.
        if (_samples == SoundRules.MostSamples + 1) return $"a sound has up to {SoundRules.MostSamples} samples: from this one on they are never heard";
        if (file == null) return "the sample has no FileName";
        if (!SoundRules.IsPath(file)) return $"'{file}': {SoundRules.PathRule}";
        return folder != "" && !hasAsset($"{folder}/{file}") ? $"there is no asset '{folder}/{file}'" : null;
    }
}
