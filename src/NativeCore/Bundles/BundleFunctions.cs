using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;

namespace NativeCore;

/// <summary>Makes plain bundle files of stored ones.</summary>
static unsafe class BundleFunctions
{
    const int Decoded = 0, UseAsItIs = 1, NoDecoder = -1000, BadInput = -1, BadBundle = -2, BadOutput = -3, DecodeFailed = -4, Fatal = -5;
    const int DecodeStored = 2, CurrentFormat = 6;

    static int s_mask = DecodeStored;

    /// <summary>Bit 2 is the one step there is: take off the pad block and reveal the container. Gives the mask that was set before.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int SetDecompressMask(int mask) => System.Threading.Interlocked.Exchange(ref s_mask, mask);

    /// <summary>Gives the place of the container in the file. The size is 0 for a file that cannot be used.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetHeadOffset(byte* path, int* size)
    {
        *size = 0;
        try
        {
            using var file = File.OpenRead(NativeText.ReadPath(path));
            int length = checked((int)file.Length), start = FindStart(file, out _);
            *size = length;
            return start;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, BadInput);
        }
    }

    /// <summary>A container that is not hidden can be opened where it lies; only others are written anew.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Decompress(byte* inputPath, byte* outputPath, int* size, int usage, nint context, BundleInfo* info)
    {
        *size = 0;
        if ((s_mask & DecodeStored) == 0) return NoDecoder;
        int step = BadInput;
        try
        {
            using var input = File.OpenRead(NativeText.ReadPath(inputPath));
            step = BadBundle;
            int start = FindStart(input, out bool isHidden);
            int length = checked((int)(input.Length - start));
            if (info != null) *info = new BundleInfo { Format = CurrentFormat, Offset = isHidden ? 0 : start };
            if (!isHidden)
            {
                *size = length + start;
                return UseAsItIs;
            }

            step = BadOutput;
            DiskSpace.Require(usage, length, context);
            using var output = new OutputFile(NativeText.ReadPath(outputPath));
            step = DecodeFailed;
            Copy(input, start, output.Stream);
            output.Finish(isDurable: false); // a lost copy is made anew
            *size = length;
            return Decoded;
        }
        catch (OutOfMemoryException failure)
        {
            return LastError.Answer(failure, Fatal);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, step);
        }
    }

    /// <exception cref="InvalidDataException">There is no container where one must be.</exception>
    static int FindStart(FileStream file, out bool isHidden)
    {
        Span<byte> head = stackalloc byte[StoredBundle.LongestPad + StoredBundle.HeadSize];
        head = head[..file.ReadAtLeast(head, head.Length, throwOnEndOfStream: false)];
        int start = StoredBundle.FindStart(head);
        isHidden = StoredBundle.IsHidden(head[start..]);
        if (!isHidden && !StoredBundle.IsPlain(head[start..])) throw new InvalidDataException("it is no bundle");
        return start;
    }

    static void Copy(FileStream input, int start, FileStream output)
    {
        Span<byte> head = stackalloc byte[StoredBundle.HeadSize];
        input.Position = start;
        input.ReadExactly(head);
        StoredBundle.Reveal(head);
        output.Write(head);
        input.CopyTo(output);
    }
}
