using System;
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine;

/// <summary>16 bytes; the text is their 32 hexadecimal digits in storage order. All zero means that there is no hash.</summary>
public struct Hash128(ulong low, ulong high) : IEquatable<Hash128>, IComparable<Hash128>
{
    public ulong low = low, high = high;

    public readonly bool isValid => (low | high) != 0;

    /// <summary>The value whose text this is; not valid when it is no 32 hexadecimal digits.</summary>
    public static Hash128 Parse(ReadOnlySpan<char> text)
    {
        Span<byte> bytes = stackalloc byte[16];
        bool whole = text.Length == 32 && Convert.FromHexString(text, bytes, out _, out _) == System.Buffers.OperationStatus.Done;
        return whole ? new Hash128(BinaryPrimitives.ReadUInt64LittleEndian(bytes), BinaryPrimitives.ReadUInt64LittleEndian(bytes[8..])) : default;
    }

    /// <summary>Appends the text without making it first.</summary>
    public readonly StringBuilder AppendTo(StringBuilder builder)
    {
        Hash128 copy = this;
        foreach (byte b in MemoryMarshal.AsBytes(new ReadOnlySpan<Hash128>(in copy))) builder.Append(HexToChar(b >> 4)).Append(HexToChar(b & 15));
        return builder;
    }

    /// <summary>0 to 15 as one lower-case digit, "?" for anything else.</summary>
    public static char HexToChar(int digit) => (uint)digit < 16 ? "0123456789abcdef"[digit] : '?';

    public override readonly string ToString()
    {
        Hash128 copy = this;
        return Convert.ToHexStringLower(MemoryMarshal.AsBytes(new ReadOnlySpan<Hash128>(in copy)));
    }

    public static bool operator ==(Hash128 a, Hash128 b) => a.Equals(b);
    public static bool operator !=(Hash128 a, Hash128 b) => !a.Equals(b);

    public readonly bool Equals(Hash128 other) => low == other.low && high == other.high;
    public override readonly bool Equals(object? other) => other is Hash128 hash && Equals(hash);
    public override readonly int GetHashCode() => HashCode.Combine(low, high);
    public readonly int CompareTo(Hash128 other) => low != other.low ? low.CompareTo(other.low) : high.CompareTo(other.high);
}
