using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;

namespace Morvek.Base;

/// <summary>
/// A list of banned words, searched in the bytes of its file: a tree of letters, whose nodes are 8 bytes each, and the numbers of their children,
/// sorted by letter. From each place the longest word counts, whatever the case of its letters.
/// </summary>
public sealed class BinaryWordFilter
{
    public const char MaskChar = '*';
    const int HeaderSize = 24, FewChildren = 8, BeginningLength = 4, BeginningBits = 18;

    /// <summary>A node of the tree: a letter, and where its children are listed.</summary>
    readonly record struct NODE(ushort value, ushort internalData, int childIndexOffset)
    {
        internal int childCount => internalData & 0x7FFF;
        internal bool isEnding => internalData >> 15 != 0 || childCount == 0;
    }

    byte[] _bytes = [];
    int _nodes, _nodeCount, _children;
    /// <summary>One bit for each beginning of a word, of four letters, or less for a shorter word: nearly all places of a text need no more.</summary>
    readonly ulong[] _beginnings = new ulong[1 << BeginningBits - 6];
    /// <summary>A mask for each length of beginnings, which keeps so many of four letters.</summary>
    ulong[] _lengths = [];

    ReadOnlySpan<NODE> Nodes => MemoryMarshal.Cast<byte, NODE>(_bytes.AsSpan(_nodes))[.._nodeCount];
    ReadOnlySpan<int> Children => MemoryMarshal.Cast<byte, int>(_bytes.AsSpan(_children));

    public int GetNodeCount() => _nodeCount;

    /// <summary>False for a file that is missing or damaged; nothing is banned then.</summary>
    /// <param name="path">On the device.</param>
    /// <param name="fileName">Among the game's data, when the device has none.</param>
    public bool Load(string path, string? fileName)
    {
        try
        {
            bool builtin = false;
            byte[]? file = File.Exists(path)
                ? File.ReadAllBytes(path)
                : string.IsNullOrEmpty(fileName) ? null : StreamingAssetsLoader.LoadBytes(fileName, ref builtin, false);
            return file != null && Use(file);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Checks all indices in the file once, so that searches need not.</summary>
    internal bool Use(byte[] file)
    {
        if (file.Length < HeaderSize) return false;
        ReadOnlySpan<int> header = MemoryMarshal.Cast<byte, int>(file.AsSpan(0, HeaderSize));
        var (nodeCount, nodes, childCount, children) = (header[2], header[3], header[4], header[5]);
        if (nodeCount < 1 || !Lies(file, nodes, nodeCount, 8) || !Lies(file, children, childCount, 4)) return false;
        foreach (NODE node in MemoryMarshal.Cast<byte, NODE>(file.AsSpan(nodes))[..nodeCount])
        {
            if (node.childCount > 0 && (node.childIndexOffset < 0 || (long)node.childIndexOffset + node.childCount > childCount)) return false;
        }
        foreach (int child in MemoryMarshal.Cast<byte, int>(file.AsSpan(children))[..childCount])
        {
            if ((uint)child >= (uint)nodeCount) return false;
        }
        (_bytes, _nodes, _nodeCount, _children) = (file, nodes, nodeCount, children);
        if (!NoteBeginnings()) _nodeCount = 0;
        return _nodeCount > 0;
    }

    /// <summary>How many banned words the text holds. With a list, it gets the places of their letters.</summary>
    /// <param name="str">The text.</param>
    /// <param name="maskedCharIndices">Gets the places.</param>
    /// <param name="earlyBreak">Whether the first word is enough; as a rule it is when nobody wants the places.</param>
    public int CountOfMaskedWords(string? str, List<int>? maskedCharIndices = null, bool? earlyBreak = null)
    {
        int words = 0;
        if (_nodeCount == 0 || str == null) return 0;
        for (int i = FindBeginning(str, 0); i < str.Length;)
        {
            int length = Match(str.AsSpan(i));
            for (int j = 0; j < length && maskedCharIndices != null; j++) maskedCharIndices.Add(i + j);
            if (length > 0)
            {
                words++;
                if (earlyBreak ?? maskedCharIndices == null) return words;
            }
            i = FindBeginning(str, i + Math.Max(1, length));
        }
        return words;
    }

    /// <summary>The text itself when it holds no banned word.</summary>
    public string? MaskWords(string? str, out bool exists)
    {
        using var masked = GlobalBuffer<int>.Get();
        exists = CountOfMaskedWords(str, masked) > 0;
        if (!exists) return str;
        return string.Create(str!.Length, (str, masked), static (text, told) =>
        {
            told.str.CopyTo(text);
            foreach (int place in told.masked) text[place] = MaskChar;
        });
    }

    /// <summary>The caller's text is replaced: others may hold the old one.</summary>
    public bool MaskWords(ref string str)
    {
        str = MaskWords(str, out bool exists)!;
        return exists;
    }

    /// <summary>The length of the longest word with which the text begins; 0 for none.</summary>
    int Match(ReadOnlySpan<char> text)
    {
        ReadOnlySpan<NODE> nodes = Nodes;
        NODE node = nodes[0];
        int longest = 0;
        for (int i = 0; i < text.Length; i++)
        {
            int child = Search(nodes, node, ToLower(text[i]));
            // Older lists hold letters of other alphabets as they were written.
            if (child == 0 && text[i] > 'z') child = Search(nodes, node, text[i]);
            if (child == 0) break;
            node = nodes[child];
            if (node.isEnding) longest = i + 1;
        }
        return longest;
    }

    /// <summary>The child's number; 0, the root, for none.</summary>
    int Search(ReadOnlySpan<NODE> nodes, in NODE node, int letter)
    {
        if (node.childCount == 0) return 0;
        ReadOnlySpan<int> children = Children.Slice(node.childIndexOffset, node.childCount);
        if (children.Length <= FewChildren)
        {
            foreach (int child in children)
            {
                if (nodes[child].value == letter) return child;
            }
            return 0;
        }
        for (int low = 0, high = children.Length - 1; low <= high;)
        {
            int middle = (low + high) >> 1, value = nodes[children[middle]].value;
            if (value == letter) return children[middle];
            if (value < letter) low = middle + 1;
            else high = middle - 1;
        }
        return 0;
    }

    /// <summary>The next place where a word may begin; behind the text when there is none.</summary>
    int FindBeginning(ReadOnlySpan<char> text, int from)
    {
        // Four letters, the first one lowest.
        ulong letters = 0;
        for (int i = from; i < from + BeginningLength - 1; i++) letters = letters >> 16 | LetterAt(text, i);
        for (; from < text.Length; from++)
        {
            letters = letters >> 16 | LetterAt(text, from + BeginningLength - 1);
            foreach (ulong length in _lengths)
            {
                int place = PlaceOf(letters & length);
                if ((_beginnings[place >> 6] >> place & 1) != 0) return from;
            }
        }
        return text.Length;
    }

    static ulong LetterAt(ReadOnlySpan<char> text, int index) => (uint)index < (uint)text.Length ? (ulong)ToLower(text[index]) << 48 : 0;

    static int PlaceOf(ulong letters) => (int)(letters * 0x9E3779B97F4A7C15 >> 64 - BeginningBits);

    /// <summary>False when the nodes are no tree.</summary>
    bool NoteBeginnings()
    {
        Array.Clear(_beginnings);
        int left = _nodeCount;
        bool[] lengths = new bool[BeginningLength];
        bool isTree = Note(0, 0, 0);
        _lengths = [.. lengths.Select(static (isUsed, i) => isUsed ? ulong.MaxValue >> 16 * (BeginningLength - 1 - i) : 0).Where(static length => length != 0)];
        return isTree;

        bool Note(int number, ulong letters, int depth)
        {
            if (left-- == 0) return false;
            NODE node = Nodes[number];
            if (depth > 0) letters |= (ulong)ToLower((char)node.value) << 16 * (depth - 1);
            if (depth == BeginningLength || depth > 0 && node.isEnding)
            {
                int place = PlaceOf(letters);
                _beginnings[place >> 6] |= 1UL << place;
                lengths[depth - 1] = true;
            }
            if (depth == BeginningLength || node.childCount == 0) return true;
            foreach (int child in Children.Slice(node.childIndexOffset, node.childCount))
            {
                if (!Note(child, letters, depth + 1)) return false;
            }
            return true;
        }
    }

    static int ToLower(char letter) => char.ToLowerInvariant(letter);

    static bool Lies(byte[] file, int offset, int count, int size) =>
        offset >= HeaderSize && count >= 0 && offset % 4 == 0 && offset + (long)count * size <= file.Length;
}
