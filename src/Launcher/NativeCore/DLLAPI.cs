using System;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.NativeCore;

/// <summary>The functions of the native core library, each found by its name when it is first called.</summary>
public static unsafe partial class DLLAPI
{
    public const string Name = "Morvek_NativeCore";
    internal const int StringByteBufferSize = 1024;

    const int LongestErrorText = 255;

    [ThreadStatic] static Encoding? _SystemEncoding;

    static DLLAPI()
    {
        try
        {
            UDebug.Ensure(systemEncoding != null, "systemEncoding == null");
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    /// <summary>The encoding of the player's culture, for texts too long for the quick ways.</summary>
    public static Encoding systemEncoding => _SystemEncoding ??= FindSystemEncoding();

    /// <summary>The file's digest in 32 lower-case digits; "" when it cannot be read.</summary>
    public static string Morvek_MD5File(string? filename) => IsCut(filename) ? PlatformFiles.HashMD5(filename!) : MarshalStringCall(filename, 0, static (path, _) =>
    {
        byte* digest = stackalloc byte[33];
        return _Morvek_MD5File(path, digest) != 0 ? Encoding.ASCII.GetString(digest, 32) : "";
    });

    /// <summary>What the library says of its last failure on this thread.</summary>
    public static string crt_strerror()
    {
        byte* text = _crt_strerror();
        if (text == null) return "";
        var bytes = MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text);
        return Encoding.Latin1.GetString(bytes[..Math.Min(bytes.Length, LongestErrorText)]);
    }

    static Encoding FindSystemEncoding()
    {
        LogFile log = ULogFile.Shared.instance;
        log.Log("Obtain the system encoding.");
        try
        {
            Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);
            return Encoding.GetEncoding(CultureInfo.CurrentCulture.TextInfo.ANSICodePage);
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
        log.Log("Fallback to default encoding: '{0}', CodePage = {1}", Encoding.Default, Encoding.Default.CodePage);
        return Encoding.Default;
    }

    static NativeEntry s_crt_malloc = new("crt_malloc");
    public static nint crt_malloc(int size) => ((delegate* unmanaged[Cdecl]<int, nint>)s_crt_malloc.Address)(size);

    static NativeEntry s_crt_free = new("crt_free");
    public static void crt_free(nint p) => ((delegate* unmanaged[Cdecl]<nint, void>)s_crt_free.Address)(p);

    static NativeEntry s_Morvek_DebugBreak = new("Morvek_DebugBreak");
    public static void Morvek_DebugBreak() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_DebugBreak.Address)();

    static NativeEntry s_Morvek_CrashMe = new("Morvek_CrashMe");
    public static void Morvek_CrashMe() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_CrashMe.Address)();

    static NativeEntry s_crt_errno = new("crt_errno");
    public static int crt_errno() => ((delegate* unmanaged[Cdecl]<int>)s_crt_errno.Address)();

    static NativeEntry s_crt_setlocale = new("crt_setlocale");
    public static nint crt_setlocale(int category, nint locale) => ((delegate* unmanaged[Cdecl]<int, nint, nint>)s_crt_setlocale.Address)(category, locale);

    static NativeEntry s_crt_mbstowcs = new("crt_mbstowcs");
    public static int crt_mbstowcs(nint dstwcs, nint srcmbs, nint max) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbstowcs.Address)(dstwcs, srcmbs, max);

    static NativeEntry s_crt_wcstombs = new("crt_wcstombs");
    public static int crt_wcstombs(nint dstmbs, nint srcwcs, nint max) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_wcstombs.Address)(dstmbs, srcwcs, max);

    static NativeEntry s_crt_wctomb = new("crt_wctomb");
    public static int crt_wctomb(nint mbc, char wc) => ((delegate* unmanaged[Cdecl]<nint, ushort, int>)s_crt_wctomb.Address)(mbc, wc);

    static NativeEntry s_crt_mbtowc = new("crt_mbtowc");
    public static int crt_mbtowc(nint wc, nint mbc, nint count) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbtowc.Address)(wc, mbc, count);

    static NativeEntry s_crt_strlen = new("crt_strlen");
    public static int crt_strlen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_strlen.Address)(s);

    static NativeEntry s_crt_wcslen = new("crt_wcslen");
    public static int crt_wcslen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_wcslen.Address)(s);

    static NativeEntry s_crt_strerror = new("crt_strerror");
    static byte* _crt_strerror() => ((delegate* unmanaged[Cdecl]<byte*>)s_crt_strerror.Address)();

    static NativeEntry s_Morvek_MessageBox = new("Morvek_MessageBox");
    public static int Morvek_MessageBox(string? title, string? msg, uint flags)
    {
        using var titleText = new Utf8Argument(title);
        using var msgText = new Utf8Argument(msg);
        return ((delegate* unmanaged[Cdecl]<nint, nint, uint, int>)s_Morvek_MessageBox.Address)(titleText.Pointer, msgText.Pointer, flags);
    }

    static NativeEntry s_jni_call_java_class_method = new("jni_call_java_class_method");
    public static nint jni_call_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_java_class_method.Address)(classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    static NativeEntry s_jni_call_static_java_class_method = new("jni_call_static_java_class_method");
    public static nint jni_call_static_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_static_java_class_method.Address)(classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    static NativeEntry s_jni_test_varaiable_paramter = new("jni_test_varaiable_paramter");
    public static nint jni_test_varaiable_paramter(string? fmt, nint args)
    {
        using var fmtText = new Utf8Argument(fmt);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint>)s_jni_test_varaiable_paramter.Address)(fmtText.Pointer, args);
    }

    static NativeEntry s_SigHandle_Setup = new("SigHandle_Setup");
    public static int SigHandle_Setup(SigHandleHook hook) => ((delegate* unmanaged[Cdecl]<nint, int>)s_SigHandle_Setup.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    static NativeEntry s_SigHandle_BeginPCall = new("SigHandle_BeginPCall");
    public static int SigHandle_BeginPCall() => ((delegate* unmanaged[Cdecl]<int>)s_SigHandle_BeginPCall.Address)();

    static NativeEntry s_SigHandle_EndPCall = new("SigHandle_EndPCall");
    public static void SigHandle_EndPCall() => ((delegate* unmanaged[Cdecl]<void>)s_SigHandle_EndPCall.Address)();

    static NativeEntry s_Morvek_SetupRequireDiskSpaceHook = new("Morvek_SetupRequireDiskSpaceHook");
    public static int Morvek_SetupRequireDiskSpaceHook(RequireDiskSpaceHook hook) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_SetupRequireDiskSpaceHook.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    static NativeEntry s_Morvek_GetDiskFreeSpace = new("Morvek_GetDiskFreeSpace");
    public static long Morvek_GetDiskFreeSpace(nint path) => ((delegate* unmanaged[Cdecl]<nint, long>)s_Morvek_GetDiskFreeSpace.Address)(path);

    static NativeEntry s_Morvek_GetRemovableDiskPath = new("Morvek_GetRemovableDiskPath");
    public static nint Morvek_GetRemovableDiskPath() => ((delegate* unmanaged[Cdecl]<nint>)s_Morvek_GetRemovableDiskPath.Address)();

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

    static NativeEntry s_Morvek_Math_Mat4_Inverse = new("Morvek_Math_Mat4_Inverse");
    public static void Morvek_Math_Mat4_Inverse(nint pout, nint _mat) => ((delegate* unmanaged[Cdecl]<nint, nint, void>)s_Morvek_Math_Mat4_Inverse.Address)(pout, _mat);

    static NativeEntry s_Morvek_Math_Mat4_Mul = new("Morvek_Math_Mat4_Mul");
    public static void Morvek_Math_Mat4_Mul(nint pout, nint _m1, nint _m2) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, void>)s_Morvek_Math_Mat4_Mul.Address)(pout, _m1, _m2);

    static NativeEntry s_Morvek_Math_Mat4_Mul_P3Array = new("Morvek_Math_Mat4_Mul_P3Array");
    public static void Morvek_Math_Mat4_Mul_P3Array(nint pout, nint _mat, nint _p3, int p3_array_len) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int, void>)s_Morvek_Math_Mat4_Mul_P3Array.Address)(pout, _mat, _p3, p3_array_len);
}
