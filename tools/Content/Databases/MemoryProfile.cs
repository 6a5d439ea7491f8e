using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Engine;

namespace Content;

/// <summary>
/// What each asset in bundles takes in memory, and which others it brings along. Paths are numbers of their parts, each of which is stored once.
/// </summary>
/// <remarks>
/// Little-endian. A head of 8 integers, then the texts (12 bytes each), the paths (12) and the records (16), then what these point to. A place is the
/// offset from the start of the file, negated: the reader adds its address.
/// </remarks>
sealed class MemoryProfile
{
    const int HeadSize = 32, RowSize = 12, RecordSize = 16, LongestExtension = 16;

    readonly PackedAsset[] _assets;
    readonly Dictionary<string, int> _numbers = [], _parts = [];
    readonly int[][] _paths;
    readonly int _width;

    MemoryProfile(PackedAsset[] assets)
    {
        _assets = assets;
        for (int i = 0; i < assets.Length; i++) _numbers[assets[i].Entry.Id] = i;
        _paths = Array.ConvertAll(assets, asset => Array.ConvertAll(Split(asset.Entry.Path), NumberOf));
        _width = Math.Max(_parts.Count, assets.Length) <= ushort.MaxValue ? 2 : 3;
    }

    internal static void AddTo(Package package, BundleSet bundles) =>
        package.Add("RTProfileRecords.bin", new MemoryProfile([.. bundles.All.SelectMany(static bundle => bundle.Assets)]).Write());

    byte[] Write()
    {
        int texts = HeadSize, paths = texts + _parts.Count * RowSize, records = paths + _assets.Length * RowSize;
        var rows = new MemoryStream();
        var data = new MemoryStream();
        var row = new BinaryWriter(rows);
        foreach (string part in _parts.Keys) Point(part.Length, Encoding.Unicode.GetBytes(part));
        foreach (int[] path in _paths) Point(path.Length, Pack(path));
        foreach (PackedAsset asset in _assets)
        {
            int[] needed = DependenciesOf(asset);
            row.Write(SizeOf(asset));
            Point(needed.Length, Pack(needed));
        }

        var file = new MemoryStream();
        var head = new BinaryWriter(file);
        int size = records + _assets.Length * RecordSize + (int)data.Length;
        foreach (int number in (ReadOnlySpan<int>)[size, _width, _parts.Count, texts, _assets.Length, paths, _assets.Length, records]) head.Write(number);
        rows.WriteTo(file);
        data.WriteTo(file);
        return file.ToArray();

        void Point(int length, byte[] target)
        {
            row.Write(length);
            row.Write(-(long)(records + _assets.Length * RecordSize + data.Length));
            data.Write(target);
        }
    }

    int NumberOf(string part)
    {
        if (!_parts.TryGetValue(part, out int number)) _parts[part] = number = _parts.Count;
        return number;
    }

    byte[] Pack(int[] numbers)
    {
        var bytes = new byte[numbers.Length * _width];
        for (int i = 0; i < bytes.Length; i++) bytes[i] = (byte)(numbers[i / _width] >> i % _width * 8);
        return bytes;
    }

    /// <summary>The numbers of all assets that are loaded with this one: those it refers to, those they refer to, and so on.</summary>
    int[] DependenciesOf(PackedAsset asset)
    {
        var found = new List<int>();
        HashSet<int> seen = [_numbers[asset.Entry.Id]];
        Visit(asset);
        return [.. found];

        void Visit(PackedAsset user)
        {
            foreach (string id in user.Entry.References)
            {
                if (!_numbers.TryGetValue(id, out int number) || !seen.Add(number)) continue;
                found.Add(number);
                Visit(_assets[number]);
            }
        }
    }

    /// <summary>Splits a path into folders, name and extension. A double extension such as ".mesh.asset" stays in one piece.</summary>
    static string[] Split(string path)
    {
        int name = path.LastIndexOf('/') + 1, dot = path.LastIndexOf('.');
        int earlier = path.EndsWith(".asset", StringComparison.OrdinalIgnoreCase) ? path.LastIndexOf('.', dot - 1) : -1;
        if (earlier > name && earlier >= path.Length - LongestExtension) dot = earlier;
        string[] folders = name > 0 ? path[..(name - 1)].Split('/') : [];
        return dot > name ? [.. folders, path[name..dot], path[dot..]] : [.. folders, path[name..], ""];
    }

    /// <summary>The bytes that an asset takes when it is loaded: pictures and meshes with their copy on the graphics card, sounds unpacked.</summary>
    static int SizeOf(PackedAsset asset)
    {
        byte[] raw = BundleFile.Unpack(asset.Entry, asset.Data.ToArray());
        switch (asset.Entry.Type)
        {
            case nameof(Texture2D):
                PackedImage image = PackedImage.Read(raw);
                return image.Pixels.Length * (image.Readable ? 2 : 1);
            case nameof(Mesh) or ModelLoader.Type:
                return raw.Length * 2;
            case nameof(AudioClip):
                AudioFormat format = AudioFormat.Read(raw);
                return raw.Length + (int)(format.Length * format.Rate) * format.Channels * sizeof(short);
            default:
                return raw.Length;
        }
    }
}
