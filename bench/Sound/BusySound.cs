using System;
using System.Collections.Generic;
using System.Threading;
using BenchmarkDotNet.Attributes;
using Engine;
using UniSound;

namespace Bench;

/// <summary>One step of the sound system with all 132 channels busy, against a loop that does no more than ask their sources whether they play.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class BusySound
{
    // Made once: each measurement has a thread of its own, and only the first can be the game's.
    static readonly List<AudioSource> s_sources = [];
    static UniSoundSystem? s_system;

    [GlobalSetup]
    public void Setup()
    {
        if (s_system != null) return;
        Thread.CurrentThread.IsBackground = false;
        TestHost.Get();
        s_system = UniSoundSystem.sharedInstance!;
        AudioClip hum = AudioClip.Create("hum", new float[8000 * 60], 1, 8000);
        UniSoundSystem.assignClipToAudioSource = _ => hum;
        foreach (SoundType type in (SoundType[])[SoundType.Music, SoundType.Ambient, SoundType.Speech, SoundType.Normal])
        {
            var sample = new UniSoundFX.SampleInfo { buffer = new UniSoundBuffer(SoundSourceType.Wave), playType = SoundPlayType.Loop };
            s_system.core.GetSFXBank()!.AddSoundFX(new UniSoundFX { sfxName = $"{type}", soundType = type, samples = [sample], sampleNum = 1 }, true);
            int id = s_system.GetSFXID($"{type}");
            for (int i = type switch { SoundType.Normal => 127, SoundType.Speech => 3, _ => 1 }; i > 0; i--)
                s_sources.Add(s_system.GetCurrentAudioSource(s_system.Play(id, null))!);
        }
        TestHost.Get().Step(0.01);
        // The fades of the start are over.
        for (int i = 0; i < 20; i++) s_system.ManualUpdate(0.5f);
        if (s_sources.Count != UniSoundSystemCore.ChannelCount || !s_sources.TrueForAll(static source => source.isPlaying))
            throw new InvalidOperationException("some channels are silent");
    }

    [Benchmark(Baseline = true, Description = "plain loop")]
    public int Loop()
    {
        int playing = 0;
        foreach (AudioSource source in s_sources) playing += source.isPlaying ? 1 : 0;
        return playing;
    }

    [Benchmark(Description = "step")]
    public void Step() => s_system!.ManualUpdate(0.01f);
}
