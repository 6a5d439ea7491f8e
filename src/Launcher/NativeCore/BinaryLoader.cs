using System;
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>Reads and writes packed files. Others fetch the table by the name of this class.</summary>
public static unsafe class BinaryLoader
{
    static BinaryLoader()
    {
        ULogFile.Shared.instance.Log("BinaryLoader setup.");
        LoaderEx = BinFile_LoadEx;
        Loader = BinFile_Load;
        Creator = BinFile_Create;
    }

    /// <summary>Says how many bytes of a file's header it wants, and where; -1 at the header's end.</summary>
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int BinFileHeaderParser(nint context, ref nint buffer, ref int size);

    public static Func<string, string, nint, nint, byte[]?> LoaderEx { get; }
    public static Func<string, string, byte[]?> Loader { get; }
    public static Func<string, string, string, string, int> Creator { get; }

    public static object GetInterface() => Loader;

    public static object[] GetInterfaces() => [Loader, Creator, LoaderEx];

    public static byte[]? BinFile_Load(string file, string key) =>
        Load(file, () => NativePath.Call(file, key, static (path, key) => DLLAPI.BinFile_Read(path, key)));

    /// <summary>The parser passes over what stands before the packed file.</summary>
    public static byte[]? BinFile_LoadEx(string file, string key, nint parser, nint parserContext) => Load(file, () =>
        NativePath.Call(
            file, (key, parser, parserContext), static (path, call) => DLLAPI.BinFile_ReadEx(path, call.key, call.parser, call.parserContext)));

    public static int BinFile_Create(string inFile, string iconFile, string outFile, string key) =>
        NativePath.Call(inFile, iconFile, (outFile, key), static (source, icon, call) =>
            NativePath.Call(call.outFile, (source, icon, call.key), static (target, inner) =>
                DLLAPI.BinFile_Create(inner.source, inner.icon, target, inner.key)));

    static byte[]? Load(string file, Func<nint> read)
    {
        nint block = 0;
        try
        {
            block = read();
            if (block == 0) return null;
            int length = BinaryPrimitives.ReadInt32LittleEndian(new ReadOnlySpan<byte>((void*)block, 4));
            return new ReadOnlySpan<byte>((byte*)block + 4, length).ToArray();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.Log($"BinaryLoader Failed: {file}{Environment.NewLine}{e}");
            return null;
        }
        finally
        {
            if (block != 0) DLLAPI.BinFile_Free(block);
        }
    }
}
