/*
 * Checks what becomes of sounds when their file is missing at first or is exchanged under the same
 * path. Lose makes a definition whose file is gone, and adding the file to the stage brings it
 * back. Time passes only through Pass, so a renewed load has to happen within the steps given
 * here.
 */
using System;
using Engine;
using Morvek.Core;
using UniSound;

namespace Morvek.Tests.Sound;

/// <summary>Sounds whose files cannot be read yet, or change while the game runs.</summary>
public sealed class SoundLoadTests : IDisposable
{
    readonly SoundStage _stage = new();

    UniSoundSystem Sound => _stage.System;

    public void Dispose() => _stage.Dispose();

    /// <summary>It used to be silent for the rest of the run.</summary>
    [Theory]
    [InlineData(SoundType.Normal, false)]
    [InlineData(SoundType.Normal, true)]
    [InlineData(SoundType.Music, true)]
    public void A_file_that_could_not_be_loaded_is_heard_once_it_can(SoundType type, bool loops)
    {
        int bell = Lose("Bell", type), id = Sound.Play(bell, new PlaySettings { loop = loops });
        Pass(1);
        _stage.Add("Bell.wav", 60);
        // Time enough for the system to try the file again. The loop has to pick it up by itself,
        // while a sound played once is over and is asked for anew.
        Pass(11);
        if (!loops) id = Sound.Play(bell, null);
        Pass(0.2f);
        Assert.Equal("Bell.wav", Sound.GetCurrentAudioSource(id)?.clip?.name);
    }

    /// <summary>The source of the silent one counted as free.</summary>
    [Fact]
    public void A_sound_without_a_file_has_a_source_of_its_own()
    {
        int lost = Lose("Lost", SoundType.Normal), bell = _stage.Define("Bell", SoundType.Normal, ("bell.wav", 60));
        Sound.Play(lost, null);
        Pass(0.2f);
        UniSoundBuffer.Sweep(true);
        UniSoundBuffer.Sweep(true);
        // No step lies between the two, so the second chooses its source while the first holds one
        // without a clip.
        int silent = Sound.Play(lost, null), heard = Sound.Play(bell, null);
        Assert.NotEqual(Sound.GetCurrentAudioSource(silent), Sound.GetCurrentAudioSource(heard));
    }

    [Fact]
    public void After_a_change_of_language_the_next_speech_is_in_the_new_one()
    {
        int line = _stage.Define("Line", SoundType.Speech, ("line.wav", 60)), first = Sound.Play(line, null);
        AudioClip before = Clip(first)!;
        (UniSoundBufferEx._loadWithVariant, GlobalStatus.curAssetVariant) = (true, "Localized/Far/Away");
        try
        {
            // Another clip under the same path stands for the new language. The speech that
            // already runs keeps the old one.
            AudioClip after = _stage.Add("line.wav", 60);
            int second = Sound.Play(line, null), third = Sound.PlayByFileName("line.wav", new PlaySettings { type = SoundType.Speech });
            Pass(0.1f);
            Assert.Equal([before, after, after], [Clip(first), Clip(second), Clip(third)]);
            Sound.StopSpeech(true);
            // With the speeches stopped nobody needs the old clip, and only the new one is left in
            // memory.
            Assert.Equal(1, _stage.LoadedCount);
        }
        finally
        {
            (UniSoundBufferEx._loadWithVariant, GlobalStatus.curAssetVariant) = (false, "");
        }
    }

    AudioClip? Clip(int id) => Sound.GetCurrentAudioSource(id)?.clip;

    int Lose(string name, SoundType type)
    {
        // While the stage is slow, Define does not preload. Define also adds the file itself, so
        // it can be taken away only afterwards.
        _stage.IsSlow = true;
        int sound = _stage.Define(name, type, ($"{name}.wav", 60));
        _stage.IsSlow = false;
        _stage.Lose($"{name}.wav");
        return sound;
    }

    void Pass(float seconds)
    {
        for (; seconds > 0; seconds -= 0.1f) _stage.Step(0.1f);
    }
}
