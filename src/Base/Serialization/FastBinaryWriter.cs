using System.IO;
using System.Runtime.InteropServices;

namespace Morvek.Base;

public class FastBinaryWriter(Stream input) : BinaryWriter(input)
{
    readonly byte[] _buffer = new byte[32];

    public override void Write(double value) => Put(value);
    public override void Write(short value) => Put(value);
    public override void Write(ushort value) => Put(value);
    public override void Write(int value) => Put(value);
    public override void Write(uint value) => Put(value);
    public override void Write(long value) => Put(value);
    public override void Write(ulong value) => Put(value);
    public override void Write(float value) => Put(value);

    unsafe void Put<T>(T value) where T : unmanaged
    {
        MemoryMarshal.Write(_buffer, in value);
        Write(_buffer, 0, sizeof(T));
    }
}
