using System;
using System.Text;

namespace Morvek.NativeCore;

/// <summary>Hands paths to the library, always as UTF-8: the form that other long texts get would name other files.</summary>
static class NativePath
{
    internal static TRet Call<TCtx, TRet>(string? path, TCtx ctx, Func<nint, TCtx, TRet> func)
    {
        if (IsUtf8AsText(path)) return DLLAPI.MarshalStringCall(path, ctx, func);
        using var whole = new Utf8Argument(path);
        return func(whole.Pointer, ctx);
    }

    internal static TRet Call<TCtx, TRet>(string? path1, string? path2, TCtx ctx, Func<nint, nint, TCtx, TRet> func)
    {
        if (IsUtf8AsText(path1) && IsUtf8AsText(path2)) return DLLAPI.MarshalStringCall(path1, path2, ctx, func);
        using var whole1 = new Utf8Argument(path1);
        using var whole2 = new Utf8Argument(path2);
        return func(whole1.Pointer, whole2.Pointer, ctx);
    }

    static bool IsUtf8AsText(string? path) => path is not { Length: > NativeText.LongestUtf8Text } || Ascii.IsValid(path);
}
