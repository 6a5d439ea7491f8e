/*
 * Compares lookups in a plain dictionary with those of the sound bank and of the effect manager,
 * in one group for each kind of name. Setup gives the dictionary and the bank the same sounds,
 * while the effect's dictionary is filled with its single entry when the object is made.
 */
using System;
using System.Collections.Generic;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Morvek.Core;
using UniSound;

namespace Bench;

/// <summary>From the name of a sound to its number, and from that of an effect to its template's path, both known already.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class KnownNames
{
    const int Sounds = 500;
    /// <summary>
    /// The number in the sound's name has to stay below Sounds, or both lookups would measure a
    /// miss.
    /// </summary>
    const string Sound = "Footstep_Grass_250", Effect = "Skill/Fire/Fireball_Hit";

    readonly Dictionary<string, int> _sounds = new(StringComparer.OrdinalIgnoreCase);
    readonly Dictionary<string, string> _effects = new(NTStringComparer.sharedInstance) { [Effect] = "VFX/" + Effect };
    readonly GESoundFXBank _bank = new();

    [GlobalSetup]
    public void Setup()
    {
        TestHost.Get();
        GameObjectPool.Create();
        VFXManager.Create();
        for (int i = 0; i < Sounds; i++)
        {
            // Numbers start at 1, so the 0 that GetValueOrDefault gives for an unknown name is no
            // sound's number. Footstep_Grass_250 gets 251.
            _sounds[$"Footstep_Grass_{i}"] = i + 1;
            _bank.AddSoundFX(new UniSoundFX { sfxName = $"Footstep_Grass_{i}" }, true);
        }
    }

    [Benchmark(Baseline = true, Description = "dictionary")]
    [BenchmarkCategory("sound")]
    public int SoundInDictionary() => _sounds.GetValueOrDefault(Sound);

    [Benchmark(Description = "sound bank")]
    [BenchmarkCategory("sound")]
    public int SoundInBank() => _bank.GetSoundFXID(Sound);

    [Benchmark(Baseline = true, Description = "dictionary")]
    [BenchmarkCategory("effect")]
    public string? EffectInDictionary() => _effects.GetValueOrDefault(Effect);

    [Benchmark(Description = "effect manager")]
    [BenchmarkCategory("effect")]
    public string EffectInManager() => VFXManager.FixPath(Effect, true);
}
