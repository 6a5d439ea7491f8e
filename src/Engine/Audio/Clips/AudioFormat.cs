using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>What is known of a sound before it is unpacked; stands before the sound's own file in a bundle.</summary>
readonly record struct AudioFormat(int Rate, int Channels, float Length, bool Preload)
{
    internal const int Size = 16;

    internal void Write(Span<byte> target)
    {
        BinaryPrimitives.WriteInt32LittleEndian(target, Rate);
        BinaryPrimitives.WriteInt32LittleEndian(target[4..], Channels);
        BinaryPrimitives.WriteSingleLittleEndian(target[8..], Length);
        BinaryPrimitives.WriteInt32LittleEndian(target[12..], Preload ? 1 : 0);
    }

    internal static AudioFormat Read(ReadOnlySpan<byte> source) => new(
        BinaryPrimitives.ReadInt32LittleEndian(source), BinaryPrimitives.ReadInt32LittleEndian(source[4..]),
        BinaryPrimitives.ReadSingleLittleEndian(source[8..]), BinaryPrimitives.ReadInt32LittleEndian(source[12..]) != 0);
}
