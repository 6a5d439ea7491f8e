/*
 * Exposes the native library's C runtime: its allocator, error state, locale and conversions
 * between multibyte and wide text. Going through these wrappers matters because a library may hold
 * its own heap, errno and locale, apart from those used by other code in the process. Pointers and
 * counts are forwarded without checks, so buffers must be valid and large enough beforehand.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_crt_malloc = new("crt_malloc");
    public static nint crt_malloc(int size) => ((delegate* unmanaged[Cdecl]<int, nint>)s_crt_malloc.Address)(size);

    /// <summary>
    /// Takes back blocks from crt_malloc; memory from another allocator must not come here.
    /// </summary>
    static NativeEntry s_crt_free = new("crt_free");
    public static void crt_free(nint p) => ((delegate* unmanaged[Cdecl]<nint, void>)s_crt_free.Address)(p);

    static NativeEntry s_Morvek_DebugBreak = new("Morvek_DebugBreak");
    public static void Morvek_DebugBreak() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_DebugBreak.Address)();

    static NativeEntry s_Morvek_CrashMe = new("Morvek_CrashMe");
    public static void Morvek_CrashMe() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_CrashMe.Address)();

    static NativeEntry s_crt_errno = new("crt_errno");
    public static int crt_errno() => ((delegate* unmanaged[Cdecl]<int>)s_crt_errno.Address)();

    /// <summary>
    /// A zero locale pointer only asks for the current setting. The returned text belongs to the
    /// runtime and should be copied before the next call.
    /// </summary>
    static NativeEntry s_crt_setlocale = new("crt_setlocale");
    public static nint crt_setlocale(int category, nint locale) => ((delegate* unmanaged[Cdecl]<int, nint, nint>)s_crt_setlocale.Address)(category, locale);

    static NativeEntry s_crt_mbstowcs = new("crt_mbstowcs");
    public static int crt_mbstowcs(nint dstwcs, nint srcmbs, nint max) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbstowcs.Address)(dstwcs, srcmbs, max);

    static NativeEntry s_crt_wcstombs = new("crt_wcstombs");
    public static int crt_wcstombs(nint dstmbs, nint srcwcs, nint max) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_wcstombs.Address)(dstmbs, srcwcs, max);

    /// <summary>
    /// The char travels as a ushort, so its UTF-16 value arrives unchanged, such as 233 for U+00E9.
    /// </summary>
    static NativeEntry s_crt_wctomb = new("crt_wctomb");
    public static int crt_wctomb(nint mbc, char wc) => ((delegate* unmanaged[Cdecl]<nint, ushort, int>)s_crt_wctomb.Address)(mbc, wc);

    static NativeEntry s_crt_mbtowc = new("crt_mbtowc");
    public static int crt_mbtowc(nint wc, nint mbc, nint count) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbtowc.Address)(wc, mbc, count);

    static NativeEntry s_crt_strlen = new("crt_strlen");
    public static int crt_strlen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_strlen.Address)(s);

    static NativeEntry s_crt_wcslen = new("crt_wcslen");
    public static int crt_wcslen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_wcslen.Address)(s);

    /// <summary>
    /// Gives the raw pointer; the public crt_strerror turns it into a managed string.
    /// </summary>
    static NativeEntry s_crt_strerror = new("crt_strerror");
    static byte* _crt_strerror() => ((delegate* unmanaged[Cdecl]<byte*>)s_crt_strerror.Address)();
}
