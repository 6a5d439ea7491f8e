using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>
/// How bundle files lie on disk and on the content server: an optional pad block, then the container, whose signature may be
/// hidden. The content tool writes this form; the launcher, the bundle runtime and the native library read it.
/// </summary>
/// <remarks>
/// Pad block: "BINPACK", a zero byte, a seed word, then words whose sum equals the sum of the seed's random numbers, then filler.
/// Hidden container: another signature of the same length, and the version word with all bits turned.
/// </remarks>
public static class StoredBundle
{
    public const string PadTag = "BINPACK";
    public const string Signature = "ENGPACK";
    public const string HiddenSignature = "-------";

    /// <summary>A pad block is never longer.</summary>
    public const int LongestPad = 28;

    /// <summary>Signature, its zero byte and the version word: what a hidden container differs in.</summary>
    public const int HeadSize = 12;

    const int SeedFactor = 0x2545F491, Multiplier = 1103515245, Increment = 12345;
    const int WordsStart = 12;

    /// <summary>Where the container begins; 0 when there is no pad block, or a damaged one.</summary>
    public static int FindStart(ReadOnlySpan<byte> file)
    {
        if (file.Length < WordsStart || !HasText(file, PadTag)) return 0;
        int state = StateOf(BinaryPrimitives.ReadInt32BigEndian(file[8..]));
        int kind = state % 4, count = kind | 1;
        if (count < 1) return WordsStart;
        if (file.Length < WordsStart + count * 4) return 0;

        int expected = 0, sum = 0;
        for (int i = 0; i < count; i++)
        {
            expected += Next(ref state);
            sum += BinaryPrimitives.ReadInt32BigEndian(file[(WordsStart + i * 4)..]);
        }
        return sum == expected ? 16 + 4 * kind : 0;
    }

    public static bool IsPlain(ReadOnlySpan<byte> container) => container.Length >= HeadSize && HasText(container, Signature);

    public static bool IsHidden(ReadOnlySpan<byte> container) => container.Length >= HeadSize && HasText(container, HiddenSignature);

    /// <summary>Makes a hidden container one that the engine opens; false when it was not hidden.</summary>
    public static bool Reveal(Span<byte> container) => Exchange(container, HiddenSignature, Signature);

    public static bool Hide(Span<byte> container) => Exchange(container, Signature, HiddenSignature);

    /// <summary>Makes the pad block that belongs to a seed.</summary>
    public static byte[] MakePad(int seed)
    {
        int state = StateOf(seed), kind = state % 4, count = kind | 1;
        byte[] pad = new byte[count < 1 ? WordsStart : 16 + 4 * kind];
        WriteText(pad, PadTag);
        BinaryPrimitives.WriteInt32BigEndian(pad.AsSpan(8), seed);

        int rest = 0;
        for (int i = 0, random = state; i < count; i++) rest += Next(ref random);
        for (int i = 0, word = seed; i < count; i++, rest -= word)
        {
            word = i == count - 1 ? rest : word * Multiplier + i;
            BinaryPrimitives.WriteInt32BigEndian(pad.AsSpan(WordsStart + i * 4), word);
        }
        return pad;
    }

    static int StateOf(int seed) => unchecked(~seed * SeedFactor);

    /// <summary>One step of the generator; 15 bits.</summary>
    static int Next(ref int state)
    {
        state = unchecked(state * Multiplier + Increment);
        return (state >> 16) & 0x7FFF;
    }

    static bool Exchange(Span<byte> container, string from, string to)
    {
        if (container.Length < HeadSize || !HasText(container, from)) return false;
        WriteText(container, to);
        var version = container.Slice(8, 4);
        BinaryPrimitives.WriteInt32BigEndian(version, ~BinaryPrimitives.ReadInt32BigEndian(version));
        return true;
    }

    static bool HasText(ReadOnlySpan<byte> bytes, string text)
    {
        for (int i = 0; i < text.Length; i++)
        {
            if (bytes[i] != text[i]) return false;
        }
        return bytes[text.Length] == 0;
    }

    static void WriteText(Span<byte> bytes, string text)
    {
        for (int i = 0; i < text.Length; i++) bytes[i] = (byte)text[i];
        bytes[text.Length] = 0;
    }
}
