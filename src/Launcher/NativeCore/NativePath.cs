using System;

namespace Morvek.NativeCore;

/// <summary>Hands paths to the library. Where the usual form of a long text would lose letters, and so name another file, they go as UTF-8.</summary>
static class NativePath
{
    internal static TRet Call<TCtx, TRet>(string? path, TCtx ctx, Func<nint, TCtx, TRet> func)
    {
        if (!NativeText.IsCut(path)) return DLLAPI.MarshalStringCall(path, ctx, func);
        using var whole = new Utf8Argument(path);
        return func(whole.Pointer, ctx);
    }

    internal static TRet Call<TCtx, TRet>(string? path1, string? path2, TCtx ctx, Func<nint, nint, TCtx, TRet> func)
    {
        if (!NativeText.IsCut(path1) && !NativeText.IsCut(path2)) return DLLAPI.MarshalStringCall(path1, path2, ctx, func);
        using var whole1 = new Utf8Argument(path1);
        using var whole2 = new Utf8Argument(path2);
        return func(whole1.Pointer, whole2.Pointer, ctx);
    }
}
