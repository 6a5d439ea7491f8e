/*
 * Turns stored data into audio assets: a clip from a header of fixed size and the sound file
 * behind it, a mixer from parsed JSON whose groups are added as parts under their paths.
 */
using System.Text.Json;

namespace Engine;

sealed class AudioClipLoader : IAssetLoader
{
    public void Load(AssetReader asset) => asset.Add(new AudioClip(AudioFormat.Read(asset.Data), asset.Data[AudioFormat.Size..]));
}

/// <summary>A document {groups: [{path, volume}]}; groups above others come first.</summary>
sealed class AudioMixerLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => JsonDocument.Parse(data).RootElement;

    public void Load(AssetReader asset)
    {
        var mixer = new AudioMixer();
        asset.Add(mixer);
        foreach (JsonElement group in ((JsonElement)asset.Content).GetProperty("groups").EnumerateArray())
        {
            string path = group.GetProperty("path").GetString()!;
            // A group without a volume gets 1. Add links it only to a group that is already in the
            // mixer.
            asset.Add(mixer.Add(path, group.TryGetProperty("volume", out JsonElement volume) ? volume.GetSingle() : 1), path);
        }
    }
}
