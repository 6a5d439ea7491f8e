/*
 * Passes JSON text, or the path of a JSON file, to the native parser together with a caller's
 * handler pointer, and returns the library's int unchanged. Each converted text is released only
 * after the native call has returned.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_Morvek_JSONParseFromFile = new("Morvek_JSONParseFromFile");
    public static int Morvek_JSONParseFromFile(string? path, nint handler)
    {
        using var pathText = new Utf8Argument(path);
        return ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_JSONParseFromFile.Address)(pathText.Pointer, handler);
    }

    static NativeEntry s_Morvek_JSONParseFromString = new("Morvek_JSONParseFromString");
    public static int Morvek_JSONParseFromString(string? source, nint handler)
    {
        using var sourceText = new Utf8Argument(source);
        return ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_JSONParseFromString.Address)(sourceText.Pointer, handler);
    }
}
