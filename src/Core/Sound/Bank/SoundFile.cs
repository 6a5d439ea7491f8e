using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text.RegularExpressions;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>Reads "Sound.xml": an element for each sound effect, with an element for each of its samples.</summary>
static partial class SoundFile
{
    /// <param name="fileName">Below the asset root, or anywhere on the device.</param>
    /// <param name="folder">Of the sounds, when the file names none.</param>
    /// <param name="bank">Gets the clips.</param>
    /// <param name="system">The sound engine.</param>
    /// <param name="add">Takes a definition, and says whether it did.</param>
    internal static int Read(string fileName, string folder, UniSoundBank bank, UniSoundSystemCore? system, Predicate<UniSoundFX> add)
    {
        if (LoadText(fileName) is not { Length: > 0 } text) return 0;
        if (!XmlNode.TryParse(text, out XmlNode? root, out string error))
        {
            ULogFile.Shared.instance.LogError("The sound effects in '{0}' are lost: {1}", fileName, error);
            return 0;
        }
        if (root.Children.Count == 0) return 1;
        if (root["FolderName"] is { Length: > 0 } own) folder = own;
        foreach (XmlNode element in root.Children)
        {
            if (!element.IsElement) continue;
            if (ReadEffect(element, folder, bank, system) is { } effect && add(effect)) effect.GenNextSampleRandom();
        }
        return 0;
    }

    static string LoadText(string fileName)
    {
        if (File.Exists(fileName)) return File.ReadAllText(fileName);
        string root = ProjectPath.GetAssetRoot();
        return StreamingAssetsLoader.LoadText(fileName.StartsWith(root, StringComparison.Ordinal) ? fileName[root.Length..].TrimStart('/', '\\') : fileName);
    }

    /// <summary>Null, with a word in the log, for one that can't be used; the others are read all the same.</summary>
    static UniSoundFX? ReadEffect(XmlNode element, string folder, UniSoundBank bank, UniSoundSystemCore? system)
    {
        if (element["SFXName"] is not { Length: > 0 } name)
        {
            ULogFile.Shared.instance.Log("A sound effect without a name is skipped");
            return null;
        }
        var effect = new UniSoundFX { sfxName = name };
        int declared = 0;
        TryParseValue(element, "SampleNum", ref declared);
        TryParseValue(element, "MixType", ref effect.mixType);
        TryParseValue(element, "SoundType", ref effect.soundType);
        if (!ReadDistances(element, effect)) return null;

        effect.samples = ReadSamples(element, folder, bank, system);
        effect.sampleNum = effect.samples.Length;
        if (effect.sampleNum == 0) return null;
        if (declared > 0 && declared != effect.sampleNum)
            ULogFile.Shared.instance.Log("GESoundFXBank::loadSoundFXFile {0}: sfx->sampleNum[{1}] != sampleNum[{2}] \n", name, declared, effect.sampleNum);
        return effect;
    }

    /// <summary>Two of them place the effect in the world; the larger one is where it can no longer be heard.</summary>
    static bool ReadDistances(XmlNode element, UniSoundFX effect)
    {
        int one = 0, other = 0;
        if (!TryParseValue(element, "MaxDist", ref one) || !TryParseValue(element, "MinDist", ref other))
        {
            ULogFile.Shared.instance.LogError("The sound effect '{0}' is skipped: its distances are no whole numbers", effect.sfxName);
            return false;
        }
        if (one == 0 || other == 0) return true;
        (effect.is3D, effect.maxDist, effect.minDist) = (true, Math.Max(one, other), Math.Min(one, other));
        return true;
    }

    static UniSoundFX.SampleInfo[] ReadSamples(XmlNode element, string folder, UniSoundBank bank, UniSoundSystemCore? system)
    {
        var samples = new List<UniSoundFX.SampleInfo>();
        for (int i = 0; i < Math.Min(element.Children.Count, UniSoundFX.SFXSampleMaxNum); i++)
        {
            XmlNode child = element.Children[i];
            if (!child.IsElement) continue;
            if (child["FileName"] is not { } file || !SoundPath().IsMatch(file))
            {
                ULogFile.Shared.instance.LogError("Invalid sound file path: {0}", child["FileName"] ?? "");
                continue;
            }
            string path = StringUtils.CombinePath(folder, file);
            var sample = new UniSoundFX.SampleInfo { file = path };
            TryParseValue(child, "PlayType", ref sample.playType);
            TryParseValue(child, "Volume", ref sample.volume);
            TryParseValue(child, "Pan", ref sample.pan);
            TryParseValue(child, "Priority", ref sample.priority);
            TryParseValue(child, "Probability", ref sample.probability);
            TryParseValue(child, "Length", ref sample.length);
            sample.buffer = bank.AddSound(path, system, true);
            if (sample.buffer != null) samples.Add(sample);
            else ULogFile.Shared.instance.LogError("file not found! --> {0}", path);
        }
        return [.. samples];
    }

    /// <summary>False, and the value as it was, for a text that is none of its kind. A missing attribute is fine.</summary>
    static bool TryParseValue<T>(XmlNode element, string name, ref T value) where T : struct
    {
        if (element[name] is not { Length: > 0 } text) return true;
        try
        {
            value = typeof(T).IsEnum ? Enum.Parse<T>(text) : (T)Convert.ChangeType(text, typeof(T), CultureInfo.InvariantCulture);
            return true;
        }
        catch (Exception failure) when (failure is FormatException or OverflowException or ArgumentException)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    [GeneratedRegex(@"^(Default/)?(Localized/(\w+/\w+/))?Sound/")]
    private static partial Regex SoundPath();
}
