using System;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using System.Text;

namespace Engine;

/// <summary>A short UTF-8 text in 32 bytes without references: a length and at most 29 bytes. Fits into native memory and as a map key.</summary>
public struct FixedText32 : IEquatable<FixedText32>
{
    public const int MaxLength = 29;

    [InlineArray(30)]
    struct Buffer
    {
        byte _first;
    }

    ushort _length;
    Buffer _bytes;

    /// <summary>What does not fit is cut off between two characters.</summary>
    public FixedText32(ReadOnlySpan<char> text)
    {
        System.Text.Unicode.Utf8.FromUtf16(text, ((Span<byte>)_bytes)[..MaxLength], out _, out int written);
        _length = (ushort)written;
    }

    public readonly int Length => _length;

    [UnscopedRef]
    public readonly ReadOnlySpan<byte> Utf8 => ((ReadOnlySpan<byte>)_bytes)[..Math.Min((int)_length, MaxLength)];

    public static bool operator ==(FixedText32 a, FixedText32 b) => a.Equals(b);
    public static bool operator !=(FixedText32 a, FixedText32 b) => !a.Equals(b);

    public readonly bool Equals(FixedText32 other) => Utf8.SequenceEqual(other.Utf8);
    public override readonly bool Equals(object? other) => other is FixedText32 text && Equals(text);

    public override readonly int GetHashCode()
    {
        var hash = new HashCode();
        hash.AddBytes(Utf8);
        return hash.ToHashCode();
    }

    public override readonly string ToString() => Encoding.UTF8.GetString(Utf8);
}
