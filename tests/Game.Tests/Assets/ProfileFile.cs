using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;

namespace Morvek.Tests.Assets;

/// <summary>A small list of assets with their memory, in the form that the content build writes.</summary>
static class ProfileFile
{
    /// <param name="assets">The words of each path, its size, and the numbers of the assets that it brings along.</param>
    internal static byte[] Write(params (string[] path, int size, int[] needed)[] assets)
    {
        List<string> words = [.. assets.SelectMany(static asset => asset.path).Distinct()];
        int wordTable = 32, pathTable = wordTable + words.Count * 12, records = pathTable + assets.Length * 12, end = records + assets.Length * 16;
        var file = new MemoryStream();
        var data = new MemoryStream();
        var writer = new BinaryWriter(file);
        foreach (int number in (int[])[0, 2, words.Count, wordTable, assets.Length, pathTable, assets.Length, records]) writer.Write(number);
        foreach (string word in words) Point(word.Length, Encoding.Unicode.GetBytes(word));
        foreach ((string[] path, _, _) in assets) Point(path.Length, Pack(path.Select(word => words.IndexOf(word))));
        foreach ((_, int size, int[] needed) in assets)
        {
            writer.Write(size);
            Point(needed.Length, Pack(needed));
        }
        return [.. file.ToArray(), .. data.ToArray()];

        void Point(int length, byte[] target)
        {
            writer.Write(length);
            writer.Write(-(end + data.Position));
            data.Write(target);
        }
    }

    static byte[] Pack(IEnumerable<int> numbers) => [.. numbers.SelectMany(static number => BitConverter.GetBytes((short)number))];
}
