using System;
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Launcher;

namespace Morvek.Tests.Start;

public unsafe class CoverPictureTests
{
    [Theory]
    [InlineData(true, 3, 2, 93)]
    [InlineData(false, 4, 2, 42)]
    public void The_code_begins_right_behind_the_picture(bool isPng, int width, int height, int expected)
    {
        byte[] file = new byte[200];
        if (isPng)
        {
            PNG_FILE_HEADER.Signature.CopyTo(file);
            BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(16), width);
            BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(20), height);
            file[25] = 2;
        }
        else
        {
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(12), (short)width);
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(14), (short)height);
            file[16] = 24;
        }
        var context = new BinFile_HeaderParser.Context();
        int place = 0;
        while ((context.step = BinFile_HeaderParser.Step(ref context, out byte* buffer, out int size)) >= 0)
        {
            if (buffer != null) Marshal.Copy(file, place, (nint)buffer, size);
            place += size;
        }
        Assert.Equal(expected, place);
        Assert.True(context.buffer == null);
    }
}
