using System.Collections.Generic;
using System.IO;
using Engine;

namespace Content;

/// <summary>The sound's own file behind the facts that the engine needs before it unpacks it. Option "preload": false waits for the first use.</summary>
sealed class SoundPacker : IAssetPacker
{
    public IReadOnlyList<Member> Options { get; } = [Member.Parse("preload")];

    public AssetData Pack(AssetSource source)
    {
        byte[] file = source.ReadBytes();
        AudioSamples sound;
        try
        {
            sound = AudioDecoder.Decode(file);
        }
        catch (InvalidDataException failure)
        {
            throw source.Fault(1, failure.Message);
        }
        byte[] packed = new byte[AudioFormat.Size + file.Length];
        new AudioFormat(sound.Rate, sound.Channels, (float)sound.Length / sound.Rate, source.ReadFlag("preload", true)).Write(packed);
        file.CopyTo(packed, AudioFormat.Size);
        return new AssetData(nameof(AudioClip), packed);
    }
}
