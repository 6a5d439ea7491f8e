/*
 * Reads, frees and creates packed files through the native library. Paths arrive as pointers that
 * the caller has already prepared, while the key arrives as a string and is converted for the
 * length of one call.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_BinFile_Read = new("BinFile_Read");
    public static nint BinFile_Read(nint path, string? key)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint>)s_BinFile_Read.Address)(path, keyText.Pointer);
    }

    /// <summary>
    /// No delegate type here fixes the shape of headerParser, so the caller must supply a function
    /// pointer that matches what the library expects; the context pointer goes along untouched.
    /// </summary>
    static NativeEntry s_BinFile_ReadEx = new("BinFile_ReadEx");
    public static nint BinFile_ReadEx(nint path, string? key, nint headerParser, nint headerParserContext)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_BinFile_ReadEx.Address)(path, keyText.Pointer, headerParser, headerParserContext);
    }

    static NativeEntry s_BinFile_Free = new("BinFile_Free");
    public static void BinFile_Free(nint ptr) => ((delegate* unmanaged[Cdecl]<nint, void>)s_BinFile_Free.Address)(ptr);

    static NativeEntry s_BinFile_Create = new("BinFile_Create");
    public static int BinFile_Create(nint inFile, nint iconFile, nint outFile, string? key)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, int>)s_BinFile_Create.Address)(inFile, iconFile, outFile, keyText.Pointer);
    }
}
