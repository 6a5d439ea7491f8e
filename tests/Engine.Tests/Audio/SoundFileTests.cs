/*
 * Decodes small sound files and compares them with tones computed from a formula, then gives
 * AudioDecoder damaged or foreign bytes. Good files come from AudioTests.Unpack by name; bad ones
 * are made in memory and must end in an InvalidDataException, in some tests with a given reason in
 * its message.
 */
using System;
using System.IO;
using System.Linq;

namespace Engine.Tests;

/// <summary>Sound files as other programs write them.</summary>
public class SoundFileTests
{
    /// <summary>A tone of 400 Hz in some noise. One packet fills the last segment of its page, and ends with an empty one on the next.</summary>
    [Fact]
    public void A_packet_that_ends_with_its_page_is_heard()
    {
        AudioSamples read = AudioTests.Unpack("tone.pages.ogg");
        Assert.Equal(5756, read.Length);
        // The mean distance from a sine of amplitude 16384 may reach 2000, which leaves room for
        // the noise. A lost packet or a shift in time would raise it.
        Assert.InRange(read.Data.Select(static (sample, i) => MathF.Abs(sample - 16384 * MathF.Sin(MathF.Tau * 400 * i / 32000))).Average(), 0, 2000);
    }

    [Fact]
    public void A_damaged_ogg_file_is_refused_wherever_the_damage_is()
    {
        using var stream = new MemoryStream();
        typeof(SoundFileTests).Assembly.GetManifestResourceStream("tone.pages.ogg")!.CopyTo(stream);
        byte[] file = stream.ToArray();
        for (int i = 0; i < file.Length; i += 7)
        {
            // A fresh copy for each round keeps the damage to a single bit, so no earlier change
            // can cause the refusal.
            byte[] changed = [.. file];
            changed[i] ^= 4;
            Assert.Throws<InvalidDataException>(() => AudioDecoder.Decode(changed));
        }
    }

    /// <summary>A high tone that dies away, behind silence. The file is of variable rate, and has check sums.</summary>
    [Fact]
    public void A_sudden_sound_in_an_mp3_file_is_as_it_was()
    {
        AudioSamples read = AudioTests.Unpack("tone.burst.mp3");
        Assert.Equal(5000, read.Length);
        (float heard, float wrong) = (0, 0);
        for (int i = 0; i < read.Length; i++)
        {
            // The tone starts at sample 2000 and falls to 1/e every 400 samples, so to about 0.37
            // at 2400. Errors in the silence add to wrong but not to heard, so noise ahead of the
            // attack counts in full.
            float sample = i < 2000 ? 0 : 0.6f * 32767 * (float)Math.Sin(Math.Tau * 15000 * i / 44100) * MathF.Exp((2000 - i) / 400f);
            heard += MathF.Abs(sample);
            wrong += MathF.Abs(sample - read.Data[i]);
        }
        Assert.InRange(wrong / heard, 0, 0.01f);
    }

    [Fact]
    public void Other_data_is_not_taken_for_a_sound()
    {
        byte[] file = new byte[100_000];
        // The fixed seed gives the same bytes in each run.
        new System.Random(5).NextBytes(file);
        "fLaC"u8.CopyTo(file);
        Assert.Contains("no WAV, MP3 or OGG", Assert.Throws<InvalidDataException>(() => AudioDecoder.Decode(file)).Message);
    }

    [Theory]
    [InlineData("4f676753000200000000000000008a4fe90a0000000072ed47f601134f707573486561640101380180bb0000000000", "no Vorbis sound, but another kind, such as Opus")]
    [InlineData("4f67675300020000000000000000eefee11e00000000e813d14c011e01766f72626973000000000644ac0000000000004090020000000000b801", "6 channels")]
    [InlineData("524946462800000057415645666d7420100000000100060044ac0000000000000c00100064617461040000000000FF7F", "6 channels; save it with one or two")]
    public void What_cannot_be_read_is_refused_with_its_reason(string file, string reason) =>
        Assert.Contains(reason, Assert.Throws<InvalidDataException>(() => AudioDecoder.Decode(Convert.FromHexString(file))).Message);
}
