using System;
using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Launcher;

/// <summary>
/// Leads the reader of packed files past the picture in front of them. It is called step by step, and says each time how many bytes
/// it wants to see, or to have passed over.
/// </summary>
static unsafe class BinFile_HeaderParser
{
    const int Begin = 0, Tag = 1, PngHeader = 2, TgaHeader = 3, Body = 4, End = -1;
    const int BufferSize = 64;

    /// <summary>One for each read, on the reader's stack.</summary>
    internal struct Context : IDisposable
    {
        internal byte* buffer;
        internal int step;

        public void Dispose()
        {
            NativeMemory.Free(buffer);
            buffer = null;
        }
    }

    internal static nint Create() => (nint)(delegate* unmanaged[Cdecl]<Context*, byte**, int*, int>)&Call;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Call(Context* context, byte** buffer, int* size)
    {
        try
        {
            return context->step = Step(ref *context, out *buffer, out *size);
        }
        catch (Exception)
        {
            return End;
        }
    }

    internal static int Step(ref Context context, out byte* buffer, out int size)
    {
        ReadOnlySpan<byte> read = new(context.buffer, context.buffer == null ? 0 : BufferSize);
        buffer = null;
        size = 0;
        switch (context.step)
        {
            case Begin:
                buffer = context.buffer = (byte*)NativeMemory.AllocZeroed(BufferSize);
                size = PNG_FILE_HEADER.Signature.Length;
                return Tag;
            case Tag:
                bool isPng = read.StartsWith(PNG_FILE_HEADER.Signature);
                buffer = context.buffer + PNG_FILE_HEADER.Signature.Length;
                size = (isPng ? PNG_FILE_HEADER.Size : TGA_FILE_HEADER.Size) - PNG_FILE_HEADER.Signature.Length;
                return isPng ? PngHeader : TgaHeader;
            case PngHeader:
                size = PNG_FILE_HEADER.BodySize(read);
                return Body;
            case TgaHeader:
                size = TGA_FILE_HEADER.BodySize(read);
                return Body;
            default:
                context.Dispose();
                return End;
        }
    }
}

/// <summary>A PNG whose rows are stored uncompressed, so that its length follows from width, height and colour type.</summary>
static class PNG_FILE_HEADER
{
    internal const int Size = 43;
    const int RowOverhead = 6, Trailer = 20, WithAlpha = 6;

    internal static ReadOnlySpan<byte> Signature => [0x89, (byte)'P', (byte)'N', (byte)'G', 0x0D, 0x0A, 0x1A, 0x0A];

    internal static int BodySize(ReadOnlySpan<byte> header) => BodySize(
        BinaryPrimitives.ReadUInt32BigEndian(header[16..]), BinaryPrimitives.ReadUInt32BigEndian(header[20..]), header[25] == WithAlpha);

    internal static int pngsize(uint w, uint h, bool alpha) => Size + BodySize(w, h, alpha);

    static int BodySize(uint width, uint height, bool alpha) => checked((int)(height * (width * (alpha ? 4 : 3) + RowOverhead) + Trailer));
}

static class TGA_FILE_HEADER
{
    internal const int Size = 18;

    internal static int BodySize(ReadOnlySpan<byte> header) =>
        BinaryPrimitives.ReadInt16LittleEndian(header[12..]) * BinaryPrimitives.ReadInt16LittleEndian(header[14..]) * (header[16] / 8);
}
