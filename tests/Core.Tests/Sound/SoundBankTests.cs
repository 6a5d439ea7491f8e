/*
 * Checks how a sound bank is read from XML and how an effect draws its next sample. The two
 * reading tests write a bank to the temporary file, give a bank object of their own the stage's
 * core, load the file with the folder 'Sound' and compare the definitions and the log. LogNotes
 * has to be open before the load, and Uninitialize ends both tests. The draw needs no bank, only
 * an effect made by hand.
 */
using System;
using System.IO;
using System.Linq;
using UniSound;

namespace Morvek.Tests.Sound;

public sealed class SoundBankTests : IDisposable
{
    static readonly string[] s_formats = ["wav", "mp3", "OGG"];

    readonly SoundStage _stage = new();
    readonly string _file = Path.GetTempFileName();

    public void Dispose()
    {
        _stage.Dispose();
        File.Delete(_file);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Wrong_samples_and_effects_cost_nothing_but_themselves(bool overwrites)
    {
        // Left-out sounds use up no id: 'Hit' gets 1, 'far' none and 'loud' 2. The later 'hit' is
        // the same name in another case, so it replaces 1 when overwriting and otherwise becomes
        // 3.
        File.WriteAllText(_file, """
            <Bank FolderName="Assets/Resources">
              <Sound SFXName="Hit" SampleNum="3" MaxDist="5" MinDist="20">
                <S FileName="Sound/a.wav" Volume="0.3" PlayType="Loop"/><S FileName="Musik/b.wav"/>
                <S FileName="Sound/gone.wav" Volume="0.1"/><S FileName="Sound/c.mp3"/>
              </Sound>
              <Sound SFXName="far" MaxDist="near" MinDist="1"><S FileName="Sound/a.wav"/></Sound>
              <Sound SFXName="loud" SoundType="Musik"><S FileName="Sound/a.wav" Volume="0,8"/></Sound>
              <Sound SFXName="hit" SoundType="Music"><S FileName="Sound/d.wav" PlayType="Loop"/></Sound>
              <Sound><S FileName="Sound/a.wav"/></Sound>
            </Bank>
            """);
        var bank = new GESoundFXBank();
        bank.Initialize(_stage.System.core);
        using var log = new LogNotes();
        Assert.Equal(0, bank.LoadSoundFXFile(_file, "Sound", overwrites));

        Assert.Equal(1, bank.GetSoundFXID("HIT"));
        UniSoundFX first = bank.GetSoundFX(1)!;
        if (overwrites)
        {
            Assert.Equal((SoundType.Music, 1), (first.soundType, first.sampleNum));
            Assert.Null(bank.GetSoundFX(3));
        }
        else
        {
            // MaxDist 5 and MinDist 20 come out exchanged. Of four samples b.wav and gone.wav drop
            // out, which leaves 2; c.mp3 moves up to index 1 and has the defaults, not the volume
            // and loop of a.wav.
            Assert.Equal((20f, 5f, 2), (first.maxDist, first.minDist, first.sampleNum));
            Assert.Equal((1f, SoundPlayType.Once), (first.samples[1].volume, first.samples[1].playType));
            Assert.Equal(SoundType.Music, bank.GetSoundFX(3)!.soundType);
        }
        Assert.Equal(1, log.Count("Invalid sound file path: Musik/b.wav (the path has to begin with 'Sound/')"));
        Assert.Equal(1, log.Count("file not found! --> Assets/Resources/Sound/gone.wav"));
        Assert.Equal(1, log.Count("sampleNum[3] != sampleNum[2]"));
        Assert.Equal(1, log.Count($"{_file}: sound 'far' has MaxDist=\"near\", which should be a whole number; the sound is left out"));
        Assert.Equal(1, log.Count($"{_file}: sound 'loud' has SoundType=\"Musik\", which should be one of"));
        Assert.Equal(1, log.Count($"{_file}: sound 'loud' has Volume=\"0,8\", which should be a number; 1 is taken"));
        bank.Uninitialize();
    }

    [Fact]
    public void Ten_samples_are_heard_whatever_is_noted_beside_them_and_in_every_format()
    {
        string[] files = [.. Enumerable.Range(0, 12).Select(static i => $"Sound/{i}.{s_formats[i % 3]}")];
        File.WriteAllText(_file, $"""
            <Bank FolderName="Assets/Resources"><Sound SFXName="Hit">{string.Concat(files.Select(static file => $"<!-- {file} --><S FileName=\"{file}\"/>"))}</Sound></Bank>
            """);
        var bank = new GESoundFXBank();
        bank.Initialize(_stage.System.core);
        using var log = new LogNotes();
        bank.LoadSoundFXFile(_file, "Sound", true);
        // Twelve files are named, and 0 to 9 stay in their order. A comment names each file as
        // well, so counting comments as samples would end the list early.
        Assert.Equal(files.Take(10).Select(static file => $"Assets/Resources/{file}"), bank.GetSoundFX(1)!.samples.Select(static sample => sample.file));
        Assert.Empty(log.TakeErrors());
        _stage.Add("Mine/Played.ogg", 1);
        Assert.NotNull(bank.LoadSound("Mine/Played.ogg", false));
        bank.Uninitialize();
    }

    [Fact]
    public void No_sample_is_drawn_twice_in_a_row_and_a_lonely_one_does_not_hang_the_draw()
    {
        var effect = new UniSoundFX { sampleNum = 3, samples = [new(), new(), new() { probability = 0 }] };
        int[] drawn = [.. Enumerable.Range(0, 20).Select(_ =>
        {
            effect.GenNextSampleRandom();
            return effect.nextChoose;
        })];
        // The sample with probability 0 is left out, so without repeats the draw can only swap
        // between 0 and 1: after a first 1 come 0, 1, 0.
        Assert.Equal(Enumerable.Range(0, 20).Select(i => (i + drawn[0]) % 2), drawn);
        (effect.samples[0].probability, effect.samples[1].probability) = (0, 0);
        // No sample has a probability above 0 any more; the test passes if this call returns.
        effect.GenNextSampleRandom();
    }
}
