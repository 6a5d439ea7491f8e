/*
 * Lets native callers load and create packed files by path. Both reading functions end in Load,
 * which opens the file, lets a caller's parser step over a leading header if there is one, and
 * unpacks from the position reached. The result is a native block that the caller owns and gives
 * back through Free. Exceptions are caught before they reach native code: LastError notes them,
 * and the answer is null or -1.
 */
using System;
using System.Buffers.Binary;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace NativeCore;

static unsafe class PackedFileFunctions
{
    const int Success = 0, Failure = -1, Ended = -1;
    /// <summary>Headers take a handful of steps; a parser that goes on without end is stopped.</summary>
    const int MostSteps = 1000;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static byte* Read(byte* path, byte* key) => Load(path, key, null, 0);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static byte* ReadBehindHeader(byte* path, byte* key, delegate* unmanaged[Cdecl]<nint, byte**, int*, int> parser, nint context) =>
        Load(path, key, parser, context);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static void Free(void* block) => NativeMemory.Free(block);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Create(byte* source, byte* picture, byte* target, byte* key)
    {
        try
        {
            byte[] payload = File.ReadAllBytes(NativeText.ReadPath(source));
            // The source is read before this, so a missing source leaves no temporary file. If a
            // later step throws, disposing the file deletes what was begun.
            using var file = new OutputFile(NativeText.ReadPath(target));
            if (picture != null && *picture != 0) CoverPicture.Write(file.Stream, NativeText.Read(picture));
            PackedFile.Write(file.Stream, payload, Key(key));
            file.Finish();
            return Success;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    static byte* Load(byte* path, byte* key, delegate* unmanaged[Cdecl]<nint, byte**, int*, int> parser, nint context)
    {
        try
        {
            using var file = File.OpenRead(NativeText.ReadPath(path));
            if (parser != null) SkipHeader(file, parser, context);
            byte[] payload = PackedFile.Read(file, Key(key));
            // The length takes the first 4 bytes, little-endian, and the payload follows: 5 bytes
            // of payload make a block of 9. An empty payload still gives a block, so null means
            // failure only.
            byte* block = (byte*)NativeMemory.Alloc((nuint)payload.Length + 4);
            BinaryPrimitives.WriteInt32LittleEndian(new Span<byte>(block, 4), payload.Length);
            payload.CopyTo(new Span<byte>(block + 4, payload.Length));
            return block;
        }
        catch (Exception failure)
        {
            LastError.Answer(failure, Failure);
            return null;
        }
    }

    /// <summary>The parser says how many bytes it wants, and where; without a place they are passed over.</summary>
    static void SkipHeader(FileStream file, delegate* unmanaged[Cdecl]<nint, byte**, int*, int> parser, nint context)
    {
        for (int step = 0; step < MostSteps; step++)
        {
            // Both are reset for every step, so a parser that sets neither passes over 0 bytes. A
            // buffer it names is filled before its next call.
            byte* buffer = null;
            int size = 0;
            if (parser(context, &buffer, &size) == Ended) return;
            // A FileStream can be positioned past its end without complaint, so the size is held
            // against what is left.
            if (size < 0 || size > file.Length - file.Position) throw new InvalidDataException("the header goes beyond the end of the file");
            if (buffer != null) file.ReadExactly(new Span<byte>(buffer, size));
            else file.Position += size;
        }
        throw new InvalidDataException("the header has no end");
    }

    static string Key(byte* key) => key == null ? "" : NativeText.Read(key);
}
