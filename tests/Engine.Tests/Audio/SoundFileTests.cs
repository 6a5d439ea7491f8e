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
        Assert.InRange(read.Data.Select(static (sample, i) => MathF.Abs(sample - 16384 * MathF.Sin(MathF.Tau * 400 * i / 32000))).Average(), 0, 2000);
    }

    [Theory]
    [InlineData("4f676753000200000000000000008a4fe90a0000000072ed47f601134f707573486561640101380180bb0000000000", "no Vorbis sound, but another kind, such as Opus")]
    [InlineData("4f67675300020000000000000000eefee11e00000000e813d14c011e01766f72626973000000000644ac0000000000004090020000000000b801", "6 channels")]
    public void What_cannot_be_read_is_refused_with_its_reason(string file, string reason) =>
        Assert.Contains(reason, Assert.Throws<InvalidDataException>(() => AudioDecoder.Decode(Convert.FromHexString(file))).Message);
}
