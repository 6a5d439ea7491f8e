/*
 * Checks sound from the playing source down to single samples. The tests of sources move the
 * engine's clock by hand with Step, so places in a clip can be reckoned exactly; only loading runs
 * beside it and is waited for. Other tests go past the clock and use the mixer, the spatial sound
 * or the decoder directly, with wave files that are put together here or packed sounds from the
 * test assembly's resources.
 */
using System;
using System.Linq;

namespace Engine.Tests;

public class AudioTests
{
    /// <summary>
    /// Every sample is 0.5, so anything but silence is easy to tell, and the loudness that comes
    /// out shows the factors applied.
    /// </summary>
    static AudioClip Tone(float seconds, int rate = 48000) => AudioClip.Create("tone", Enumerable.Repeat(0.5f, (int)(seconds * rate)).ToArray(), 1, rate);

    /// <summary>
    /// The change is made after the clip is set and before the start, so it counts from the first
    /// sample.
    /// </summary>
    static AudioSource Play(Stage stage, AudioClip clip, Action<AudioSource>? change = null)
    {
        var source = stage.Add<AudioSource>();
        source.clip = clip;
        change?.Invoke(source);
        source.Play();
        return source;
    }

    [Fact]
    public void A_sound_runs_on_the_engines_clock_and_keeps_its_place_in_a_pause()
    {
        using var stage = new Stage();
        // At pitch 2 the clip lasts 0.25 seconds. A step of 0.1 leads to 0.2, the pause adds
        // nothing, 0.14 leads to 0.48, and 0.011 more passes the end at 0.5, which sets the time
        // back to 0.
        AudioSource source = Play(stage, Tone(0.5f), s => s.pitch = 2);
        Assert.True(source.isPlaying);
        TestHost.Get().Step(0.1);
        source.Pause();
        for (int i = 0; i < 10; i++) TestHost.Get().Step(0.1);
        Assert.False(source.isPlaying);
        Assert.Equal(0.2f, source.time, 0.001f);
        source.Play();
        TestHost.Get().Step(0.14);
        Assert.True(source.isPlaying);
        TestHost.Get().Step(0.011);
        Assert.Equal((false, 0f), (source.isPlaying, source.time));
    }

    [Fact]
    public void Loops_go_on_backwards_too_and_the_global_pause_holds_everything()
    {
        using var stage = new Stage();
        // Backwards from 0.2 by 0.3 is -0.1, which wraps around to 0.4. After the global pause
        // another 0.1 leads to 0.3.
        AudioSource source = Play(stage, Tone(0.5f, 22050), s => (s.loop, s.pitch, s.time) = (true, -1, 0.2f));
        TestHost.Get().Step(0.3);
        Assert.Equal(0.4f, source.time, 0.001f);
        AudioSettings.paused = true;
        for (int i = 0; i < 5; i++) TestHost.Get().Step(0.1);
        // Unlike a source paused by itself, one held by the global pause still counts as playing.
        Assert.True(source.isPlaying);
        AudioSettings.paused = false;
        TestHost.Get().Step(0.1);
        Assert.InRange(source.time, 0.29f, 0.301f);
    }

    [Fact]
    public void A_loop_without_a_single_sample_ends_at_once()
    {
        using var stage = new Stage();
        // A clip of length 0 gives a loop nothing to wrap around in; the second source shows that
        // the others go on.
        AudioSource source = Play(stage, AudioClip.Create("empty", [], 1, 48000), static s => s.loop = true), other = Play(stage, Tone(0.5f));
        TestHost.Get().Step(0.1);
        Assert.Equal((false, 0.1f), (source.isPlaying, other.time));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.5f)]
    public void A_sound_played_backwards_is_heard_from_its_end_to_its_start(float start)
    {
        using var stage = new Stage();
        // Backwards from 0 means from the end, so both cases are at 0.4 after a tenth of a second
        // and have 0.01 left after 0.49.
        AudioSource source = Play(stage, Tone(0.5f), s => (s.pitch, s.time) = (-1, start));
        TestHost.Get().Step(0.1);
        Assert.Equal((true, false), (source.isPlaying, source.Voice.Cursor.IsSilent));
        Assert.Equal(0.4f, source.time, 0.001f);
        TestHost.Get().Step(0.39);
        Assert.True(source.isPlaying);
        TestHost.Get().Step(0.02);
        Assert.False(source.isPlaying);
    }

    [Theory]
    [InlineData(8, 1)]
    [InlineData(12, 0.69492f)]
    [InlineData(17, 0.15f)]
    [InlineData(30, 0.1f)]
    public void A_roll_off_curve_decides_by_distance(float distance, float expected)
    {
        using var stage = new Stage();
        var source = stage.Add<AudioSource>();
        (source.spatialBlend, source.maxDistance) = (1, 20);
        // The curve is read at distance / maxDistance: 8 / 20 = 0.4 gives 1, 17 / 20 = 0.85 gives
        // 0.15, and 30 / 20 is past the last key and keeps its 0.1. 12 / 20 = 0.6 lies between two
        // keys, where the tangent of -1 lifts the value to 0.69492.
        source.rolloffCurve = new AnimationCurve(new Keyframe(0.4f, 1), new Keyframe(0.85f, 0.15f, -1, -1), new Keyframe(1, 0.1f));
        var ears = stage.Add<AudioListener>().transform;
        ears.position = new Vector3(0, 0, -distance);
        var sound = new SpatialSound(source, ears, Vector3.zero);
        Assert.Equal((expected, expected), (sound.Left, sound.Right), (a, b) => MathF.Abs(a.Item1 - b.Item1) < 1e-4f && MathF.Abs(a.Item2 - b.Item2) < 1e-4f);
    }

    /// <summary>Left and right of the first and last sample: a sound from the right, through a group turned down by half.</summary>
    [Fact]
    public void Groups_places_and_gliding_volumes_reach_the_samples()
    {
        using var stage = new Stage();
        var mixer = new AudioMixer();
        mixer.Add("Master", 0.5f);
        // The tone of 0.5 passes a group of 1 below a master of 0.5, which makes 0.25 on the
        // right. The source is nearer than its minDistance, so distance takes nothing away.
        var source = stage.Add<AudioSource>();
        (source.output, source.spatialBlend, source.minDistance) = (mixer.Add("Master/Music", 1), 1, 10);
        source.transform.position = Vector3.right;
        var sound = new SpatialSound(source, stage.Add<AudioListener>().transform, Vector3.zero);

        var voices = new VoiceMixer(48000);
        var voice = new AudioVoice();
        voice.Order(new AudioOrder(Tone(1).Samples, 0, sound.Pitch, false, sound.Left, sound.Right));
        voices.Join(voice);
        // Left and right alternate, so this is 512 samples for each ear, and index 511 is the
        // right one of the 256th.
        var output = new float[1024];
        voices.Mix(output);
        Assert.Equal((0f, 0.25f), (output[0], MathF.Round(output[1], 3)));

        // An empty order ends the voice, but not with a jump, which would be heard as a click: the
        // volume glides to 0 within this block, and then the voice is dropped.
        voice.Order(default);
        voices.Mix(output);
        Assert.InRange(output[1], 0.24f, 0.25f);
        Assert.InRange(output[511], 0, 0.001f);
        Assert.False(voice.IsMixed);
    }

    [Fact]
    public void Wave_files_of_all_widths_are_read_and_damaged_ones_refused()
    {
        foreach (int bits in new[] { 8, 16, 24, 32 })
        {
            byte[] samples = new byte[bits / 8 * 4];
            // Sets only the highest byte of each little-endian sample. 8 bits are unsigned around
            // 128, so 192 is 64 above the middle; in the other widths 64 is that byte itself. Both
            // come out as 0x4000.
            for (int i = 0; i < 4; i++) samples[(i + 1) * bits / 8 - 1] = (byte)(bits == 8 ? 192 : 64);
            AudioSamples read = AudioDecoder.Decode(Wave(bits, samples));
            Assert.Equal((2, 2, 0x4000), (read.Length, read.Channels, (int)read.Data[3]));
        }
        // 24 bits in 4 bytes.
        AudioSamples wide = AudioDecoder.Decode(Wave(24, [1, 0, 0, 64, 1, 0, 0, 32], 8));
        Assert.Equal((1, 0x4000, 0x2000), (wide.Length, (int)wide.Data[0], (int)wide.Data[1]));
        // 16 bits in 4 bytes are refused, unlike 24, and so is a file without samples.
        Assert.Throws<System.IO.InvalidDataException>(() => AudioDecoder.Decode(Wave(16, new byte[8], 8)));
        Assert.Throws<System.IO.InvalidDataException>(() => AudioDecoder.Decode(Wave(16, [])));
        Assert.Throws<System.IO.InvalidDataException>(() => AudioDecoder.Decode("nothing that sounds"u8.ToArray()));
    }

    /// <summary>
    /// Writes a stereo file at 44100 Hz. A block size of 0 leaves the decoder to work out the width
    /// from the bits.
    /// </summary>
    internal static byte[] Wave(int bits, byte[] samples, int blockSize = 0)
    {
        var file = new System.IO.MemoryStream();
        var writer = new System.IO.BinaryWriter(file);
        writer.Write("RIFF"u8);
        // The size of all that follows: 4 for the form, 8 + 16 for the format and 8 for the head
        // of the data make 36.
        writer.Write(36 + samples.Length);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)2);
        writer.Write(44100);
        writer.Write(0);
        writer.Write((short)blockSize);
        writer.Write((short)bits);
        writer.Write("data"u8);
        writer.Write(samples.Length);
        writer.Write(samples);
        return file.ToArray();
    }

    [Fact]
    public void A_source_turned_down_in_the_frame_of_its_start_is_never_heard()
    {
        using var stage = new Stage();
        AudioSource quiet = Play(stage, Tone(0.5f)), broken = Play(stage, Tone(0.5f));
        quiet.volume = 0;
        // Something that is no number must not reach the output either: it would silence all others.
        var mixer = new AudioMixer();
        // 1e30 times 1e30 is beyond the range of a float and becomes infinity.
        mixer.Add("loud", 1e30f);
        broken.output = mixer.Add("loud/louder", 1e30f);
        TestHost.Get().Step(0.1);
        Assert.True(quiet.isPlaying && quiet.Voice.Cursor.IsSilent && broken.Voice.Cursor.IsSilent);
    }

    [Fact]
    public void A_game_that_was_held_for_an_hour_takes_no_memory_for_what_nobody_heard()
    {
        using var stage = new Stage();
        AudioSource once = Play(stage, Tone(2)), loop = Play(stage, Tone(2));
        loop.loop = true;
        // The first step is taken before measuring, so that what is set up once does not count.
        TestHost.Get().Step(0.1);
        long before = GC.GetAllocatedBytesForCurrentThread();
        // An hour at 48000 Hz is 172.8 million samples; the limit of a million bytes shows that
        // they are skipped, not mixed.
        TestHost.Get().Step(3600);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_000_000);
        Assert.Equal((false, true), (once.isPlaying, loop.isPlaying));
    }

    [Fact]
    public void A_clip_may_still_load_when_it_is_played_and_a_damaged_one_ends()
    {
        using var stage = new Stage();
        // 4410 samples of two channels with 2 bytes each are the 0.1 seconds that the format
        // promises.
        var clip = new AudioClip(new AudioFormat(44100, 2, 0.1f, Preload: false), Wave(16, new byte[44100 / 10 * 4]));
        var damaged = new AudioClip(new AudioFormat(44100, 2, 0.1f, Preload: false), [1, 2, 3]);
        Assert.Equal(AudioLoadState.Unloaded, clip.loadState);
        AudioSource source = Play(stage, clip), failing = Play(stage, damaged);
        // Damage is found only on loading, so until then both count as playing.
        Assert.True(source.isPlaying && failing.isPlaying);
        Assert.True(System.Threading.SpinWait.SpinUntil(() => clip.loadState == AudioLoadState.Loaded && damaged.loadState == AudioLoadState.Failed, 60_000));
        TestHost.Get().Step(0.05);
        Assert.Equal((true, false), (source.isPlaying, failing.isPlaying));
        Assert.Equal(0.05f, source.time, 0.001f);
    }

    [Fact]
    public void A_source_that_is_used_again_begins_at_the_start_of_the_new_sound()
    {
        using var stage = new Stage();
        AudioSource source = Play(stage, Tone(2));
        for (int i = 0; i < 3; i++) TestHost.Get().Step(0.1);
        source.Stop();
        // Its samples are asked for, and come late.
        var slow = new AudioClip(new AudioFormat(44100, 2, 1, Preload: false), Wave(16, new byte[44100 * 4]));
        source.clip = slow;
        source.Play();
        TestHost.Get().Step(0.001);
        Assert.True(System.Threading.SpinWait.SpinUntil(() => slow.loadState == AudioLoadState.Loaded, 60_000));
        TestHost.Get().Step(0.05);
        // The steps add up to 0.051; a place left over from the first sound would be near 0.3.
        Assert.InRange(source.time, 0, 0.06f);
    }

    /// <summary>A tenth of a second at 16 kHz, half as loud as can be.</summary>
    [Theory]
    [InlineData("tone.ogg")]
    [InlineData("tone.mp3")]
    public void Packed_sounds_are_read(string file)
    {
        AudioSamples read = Unpack(file);
        Assert.Equal((1, 16000), (read.Channels, read.Rate));
        // Packing may add silence around the 1600 samples, and it changes loudness a little, so
        // both limits are wide.
        Assert.InRange(read.Length, 1600, 3500);
        Assert.InRange(read.Data.Max(), 13000, 19000);
    }

    /// <summary>A tone of 200 Hz; its encoder tells how much silence it put around it.</summary>
    [Fact]
    public void A_loop_in_an_mp3_file_begins_and_ends_where_it_should()
    {
        AudioSamples read = Unpack("tone.tagged.mp3");
        Assert.Equal(2400, read.Length);
        // A period has 80 samples, so these are crests and troughs near both ends. Silence left at
        // the start would shift them, and 2400 samples are 30 whole periods, which join without a
        // gap.
        foreach (int i in (int[])[20, 60, 100, 2340, 2380]) Assert.Equal(16384 * MathF.Sin(MathF.Tau * 200 * i / 16000), read.Data[i], 1500f);
    }

    /// <summary>A tool has cut off more than its last packet.</summary>
    [Fact]
    public void A_sound_without_its_end_is_read_up_to_there() => Assert.Equal(4744, Unpack("tone.cut.ogg").Length);

    internal static AudioSamples Unpack(string file)
    {
        using var packed = new System.IO.MemoryStream();
        typeof(AudioTests).Assembly.GetManifestResourceStream(file)!.CopyTo(packed);
        return AudioDecoder.Decode(packed.ToArray());
    }
}
