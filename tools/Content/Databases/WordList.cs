using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;

namespace Content;

/// <summary>
/// Banned words, one a line, as the game searches them: a tree of letters in one piece. Six numbers (size, most children of a node, nodes and
/// where they begin, child numbers and where they begin), then 8 bytes for each node, then the numbers of all children, sorted by letter.
/// </summary>
sealed class WordList
{
    internal const string SourceName = "offstring.txt", FileName = "offstring.bin";
    const int HeaderSize = 24, NodeSize = 8, Ending = 1 << 15;

    readonly SortedDictionary<char, WordList> _children = [];
    bool _isEnding;

    /// <summary>Builds the tree. Letters are stored in lower case, as the game's search compares them.</summary>
    internal static byte[] Compile(IEnumerable<string> words)
    {
        var root = new WordList();
        foreach (string word in words)
        {
            WordList node = root;
            foreach (char letter in word.Trim())
            {
                char folded = char.ToLowerInvariant(letter);
                if (!node._children.TryGetValue(folded, out WordList? next)) node._children[folded] = next = new WordList();
                node = next;
            }
            node._isEnding = node != root;
        }
        return root.Write();
    }

    /// <summary>Writes the nodes level by level, so that the children of a node follow each other.</summary>
    byte[] Write()
    {
        var nodes = new List<(char Letter, WordList Node)> { ('\0', this) };
        for (int i = 0; i < nodes.Count; i++) nodes.AddRange(nodes[i].Node._children.Select(static child => (child.Key, child.Value)));
        int children = nodes.Count - 1, childTable = HeaderSize + nodes.Count * NodeSize;

        var file = new MemoryStream();
        var writer = new BinaryWriter(file);
        int length = childTable + children * sizeof(int), mostChildren = nodes.Max(static entry => entry.Node._children.Count);
        foreach (int number in (ReadOnlySpan<int>)[length, mostChildren, nodes.Count, HeaderSize, children, childTable]) writer.Write(number);
        int first = 0;
        foreach (var (letter, node) in nodes)
        {
            writer.Write((ushort)letter);
            writer.Write((ushort)(node._children.Count | (node._isEnding ? Ending : 0)));
            writer.Write(first);
            first += node._children.Count;
        }
        for (int i = 1; i <= children; i++) writer.Write(i);
        return file.ToArray();
    }
}
