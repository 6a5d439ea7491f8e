using System;
using System.IO;

namespace Engine;

public sealed partial class AssetBundle
{
    /// <param name="offset">Where the bundle begins inside the file.</param>
    /// <param name="checksum">CRC-32 that the whole bundle must have; 0 checks only what is read.</param>
    public static AssetBundle? LoadFromFile(string path, long offset = 0, uint checksum = 0) => Create(OpenFile(path, offset, checksum));

    /// <summary>The data is copied.</summary>
    public static AssetBundle? LoadFromMemory(ReadOnlySpan<byte> data) => Create(OpenMemory(data.ToArray()));

    /// <summary>Reads from the stream's position on, until the bundle is unloaded; afterwards the caller ends the stream.</summary>
    public static AssetBundle? LoadFromStream(Stream stream) => Create(OpenStream(stream));

    public static AssetBundleCreateRequest LoadFromFileAsync(string path, long offset = 0, uint checksum = 0) => new(() => OpenFile(path, offset, checksum));

    /// <summary>The data is copied before the call returns.</summary>
    public static AssetBundleCreateRequest LoadFromMemoryAsync(ReadOnlySpan<byte> data)
    {
        byte[] copy = data.ToArray();
        return new AssetBundleCreateRequest(() => OpenMemory(copy));
    }

    /// <summary>As <see cref="LoadFromStream"/>. A caller who gives the request up may end the stream at once.</summary>
    public static AssetBundleCreateRequest LoadFromStreamAsync(Stream stream)
    {
        var contents = OpenStream(stream);
        return new AssetBundleCreateRequest(() => contents);
    }

    static AssetBundle? Create(BundleContents? contents) => contents != null ? new AssetBundle(contents) : null;

    static BundleContents? OpenFile(string path, long offset, uint checksum) =>
        Open(Path.GetFileName(path) ?? "", $"'{path}' from byte {offset} on", () => new BundleFileData(path, offset), checksum);

    internal static BundleContents? OpenMemory(byte[] data) => Open("memory", $"{data.Length} bytes in memory", () => new BundleMemoryData(data));

    static BundleContents? OpenStream(Stream stream) => Open("stream", "a stream", () => new BundleStreamData(stream));

    static BundleContents? Open(string name, string source, Func<BundleData> open, uint checksum = 0)
    {
        try
        {
            return new BundleContents(BundleFile.Open(open(), checksum), name);
        }
        catch (Exception failure)
        {
            Debug.LogError($"Bundle not opened: {source}: {failure.Message}");
            return null;
        }
    }
}
