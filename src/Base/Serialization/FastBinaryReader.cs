using System.IO;
using System.Runtime.InteropServices;

namespace Morvek.Base;

/// <summary>Reads numbers of a fixed width without the checks for text that the platform's reader makes.</summary>
public class FastBinaryReader(Stream input) : BinaryReader(input)
{
    readonly byte[] _buffer = new byte[32];

    public override short ReadInt16() => Take<short>();
    public override ushort ReadUInt16() => Take<ushort>();
    public override int ReadInt32() => Take<int>();
    public override uint ReadUInt32() => Take<uint>();
    public override long ReadInt64() => Take<long>();
    public override ulong ReadUInt64() => Take<ulong>();
    public override float ReadSingle() => Take<float>();
    public override double ReadDouble() => Take<double>();

    unsafe T Take<T>() where T : unmanaged
    {
        BaseStream.ReadExactly(_buffer, 0, sizeof(T));
        return MemoryMarshal.Read<T>(_buffer);
    }
}
