using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>Reads "Sound.xml": an element for each sound effect, with an element for each of its samples.</summary>
/// <param name="fileName">Below the asset root, or anywhere on the device.</param>
/// <param name="bank">Gets the clips.</param>
/// <param name="system">The sound engine.</param>
sealed class SoundFile(string fileName, UniSoundBank bank, UniSoundSystemCore? system)
{
    /// <summary>1 for a document without definitions, else 0.</summary>
    /// <param name="folder">Of the sounds, when the file names none.</param>
    /// <param name="add">Takes a definition, and says whether it did.</param>
    internal int Read(string folder, Predicate<UniSoundFX> add)
    {
        if (LoadText(fileName) is not { Length: > 0 } text) return 0;
        if (!XmlNode.TryParse(text, out XmlNode? root, out string error))
        {
            ULogFile.Shared.instance.LogError("The sound effects in '{0}' are lost: {1}", fileName, error);
            return 0;
        }
        if (!root.Children.Any(static child => child.IsElement)) return 1;
        if (root["FolderName"] is { Length: > 0 } own) folder = own;
        foreach (XmlNode element in root.Children.Where(static child => child.IsElement))
        {
            if (ReadEffect(element, folder) is { } effect && add(effect)) effect.GenNextSampleRandom();
        }
        return 0;
    }

    static string LoadText(string fileName)
    {
        if (File.Exists(fileName)) return File.ReadAllText(fileName);
        string root = ProjectPath.GetAssetRoot();
        return StreamingAssetsLoader.LoadText(fileName.StartsWith(root, StringComparison.Ordinal) ? fileName[root.Length..].TrimStart('/', '\\') : fileName);
    }

    /// <summary>Null, with an entry in the log, for a definition that can't be used; the others are still read.</summary>
    UniSoundFX? ReadEffect(XmlNode element, string folder)
    {
        if (element["SFXName"] is not { Length: > 0 } name)
        {
            ULogFile.Shared.instance.LogError("A sound effect without \"SFXName\" is skipped in '{0}'", fileName);
            return null;
        }
        var effect = new UniSoundFX { sfxName = name };
        int declared = 0;
        Read(element, "SampleNum", name, ref declared);
        Read(element, "MixType", name, ref effect.mixType);
        Read(element, "SoundType", name, ref effect.soundType);
        if (!ReadDistances(element, effect)) return null;

        effect.samples = ReadSamples(element, folder, name);
        effect.sampleNum = effect.samples.Length;
        if (effect.sampleNum == 0) return null;
        if (declared > 0 && declared != effect.sampleNum)
            ULogFile.Shared.instance.Log("GESoundFXBank::loadSoundFXFile {0}: sfx->sampleNum[{1}] != sampleNum[{2}] \n", name, declared, effect.sampleNum);
        return effect;
    }

    /// <summary>Two of them place the effect in the world; the larger one is where it can no longer be heard.</summary>
    bool ReadDistances(XmlNode element, UniSoundFX effect)
    {
        int one = 0, other = 0;
        if (!Read(element, "MaxDist", effect.sfxName, ref one, isVital: true)) return false;
        if (!Read(element, "MinDist", effect.sfxName, ref other, isVital: true)) return false;
        if (one == 0 || other == 0) return true;
        (effect.is3D, effect.maxDist, effect.minDist) = (true, Math.Max(one, other), Math.Min(one, other));
        return true;
    }

    UniSoundFX.SampleInfo[] ReadSamples(XmlNode element, string folder, string name)
    {
        var samples = new List<UniSoundFX.SampleInfo>();
        foreach (XmlNode child in element.Children.Where(static child => child.IsElement).Take(SoundRules.MostSamples))
        {
            if (child["FileName"] is not { } file || !SoundRules.IsPath(file))
            {
                ULogFile.Shared.instance.LogError(
                    "{0}: sound '{1}': Invalid sound file path: {2} ({3})", fileName, name, child["FileName"] ?? "", SoundRules.PathRule);
                continue;
            }
            string path = StringUtils.CombinePath(folder, file);
            var sample = new UniSoundFX.SampleInfo { file = path };
            Read(child, "PlayType", name, ref sample.playType);
            Read(child, "Volume", name, ref sample.volume);
            Read(child, "Pan", name, ref sample.pan);
            Read(child, "Priority", name, ref sample.priority);
            Read(child, "Probability", name, ref sample.probability);
            Read(child, "Length", name, ref sample.length);
            sample.buffer = bank.AddSound(path, system, true);
            if (sample.buffer != null) samples.Add(sample);
            else ULogFile.Shared.instance.LogError("{0}: sound '{1}': file not found! --> {2}", fileName, name, path);
        }
        return [.. samples];
    }

    /// <summary>False, with an error in the log and the value as it was, for a text that is none of its kind. A missing attribute is fine.</summary>
    bool Read<T>(XmlNode element, string attribute, string sound, ref T value, bool isVital = false) where T : struct
    {
        if (element[attribute] is not { Length: > 0 } text) return true;
        if (SoundRules.Parse(typeof(T), text) is { } read)
        {
            value = (T)read;
            return true;
        }
        string consequence = isVital ? "the sound is left out" : FormattableString.Invariant($"{value} is taken");
        ULogFile.Shared.instance.LogError(
            "{0}: sound '{1}' has {2}=\"{3}\", which should be {4}; {5}", fileName, sound, attribute, text, SoundRules.Describe(typeof(T)), consequence);
        return false;
    }
}
