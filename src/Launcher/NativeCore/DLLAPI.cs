/*
 * Gives managed code typed entry points into the native core library. A NativeEntry holds the name
 * of an export, and its wrapper casts the entry's Address to a cdecl function pointer and calls
 * it. That cast is unchecked, so a changed parameter must be changed in the cast too and must
 * match the native function. Texts are converted inside a wrapper by Utf8Argument, or around a
 * callback by MarshalStringCall and NativePath.Call, or arrive as pointers that the caller
 * prepared. Results mostly go back raw, so callers interpret status numbers and keep track of
 * native memory.
 */
using System;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>The functions of the native core library, each found by its name when it is first called.</summary>
public static unsafe class DLLAPI
{
    public const string Name = "Morvek_NativeCore";
    const int LongestErrorText = 255;

    /// <summary>
    /// Each thread has its own copy, which starts as null. An initializer here would run for one
    /// thread only, so the property fills the field on first use instead.
    /// </summary>
    [ThreadStatic] static Encoding? s_systemEncoding;

    /// <summary>
    /// Looks the encoding up early for the thread that first touches the class. The NativeEntry
    /// fields are already set by then, as field initializers run before this body. An exception
    /// must not escape, because it would make the whole type unusable for the rest of the process.
    /// </summary>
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

    /// <summary>The encoding of the player's culture, which long texts get.</summary>
    public static Encoding systemEncoding => s_systemEncoding ??= FindSystemEncoding();

    /// <summary>The file's digest in 32 lower-case digits; "" when it cannot be read.</summary>
    public static string Morvek_MD5File(string? filename) => NativePath.Call(filename, 0, static (path, _) =>
    {
        // Room for 32 digits and a closing zero. The buffer belongs to this callback's stack
        // frame, so the digits are copied into a string before it returns; a result of zero from
        // the library leads to the empty string instead.
        byte* digest = stackalloc byte[33];
        return _Morvek_MD5File(path, digest) != 0 ? Encoding.ASCII.GetString(digest, 32) : "";
    });

    /// <summary>What the library says of its last failure on this thread.</summary>
    public static string crt_strerror()
    {
        // Copies the native text at once, so later calls into the library cannot change the
        // result. A null pointer gives null here and therefore "".
        string text = Marshal.PtrToStringUTF8((nint)_crt_strerror()) ?? "";
        // The smaller of the two lengths keeps the range valid: a text of 40 chars stays whole,
        // one of 300 is cut to 255. The limit counts chars after decoding, not native bytes.
        return text[..Math.Min(text.Length, LongestErrorText)];
    }

    /// <summary>
    /// Runs once for each thread that asks for the encoding. The culture of that moment decides,
    /// and a later change of culture on the same thread has no effect because the property keeps
    /// the result.
    /// </summary>
    static Encoding FindSystemEncoding()
    {
        // Fetched outside the try, since the catch below needs the log itself. A failure here goes
        // up to the caller; during class set-up the static constructor catches it.
        LogFile log = ULogFile.Shared.instance;
        log.Log("Obtain the system encoding.");
        try
        {
            // Must come before GetEncoding: modern .NET knows code pages such as 1252 or 932 only
            // through this provider. Registering it again from another thread changes nothing.
            Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);
            return Encoding.GetEncoding(CultureInfo.CurrentCulture.TextInfo.ANSICodePage);
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
        // Reached only when the lookup threw, as success returns from inside the try.
        log.Log("Fallback to default encoding: '{0}', CodePage = {1}", Encoding.Default, Encoding.Default.CodePage);
        return Encoding.Default;
    }

    /// <summary>Hands the text to native code. The pointer is good only inside the call.</summary>
    public static TRet MarshalStringCall<TCtx, TRet>(string? str, TCtx ctx, Func<nint, TCtx, TRet> func)
    {
        // The buffer is reserved here and not in the writer, because stack memory is gone once the
        // method that reserved it returns. It stays in use while func runs, so nested calls add up
        // on the stack.
        byte* buffer = stackalloc byte[NativeText.BufferSize];
        // The text pointer is what func receives, and block is what has to be freed afterwards.
        // They are kept apart because a text in the stack buffer must not be given to Free.
        byte* block = NativeText.Write(str, buffer, out byte* text);
        try
        {
            return func((nint)text, ctx);
        }
        finally
        {
            // Runs even when func throws. Free ignores null, so no test is needed when there is no
            // heap block.
            NativeMemory.Free(block);
        }
    }

    /// <summary>
    /// Keeps two converted texts alive at the same time, as calls with a source and a target path
    /// need. The context lets func be a static lambda that captures nothing.
    /// </summary>
    public static TRet MarshalStringCall<TCtx, TRet>(string? str1, string? str2, TCtx ctx, Func<nint, nint, TCtx, TRet> func)
    {
        byte* buffer1 = stackalloc byte[NativeText.BufferSize], buffer2 = stackalloc byte[NativeText.BufferSize];
        // The second block starts as null so that the finally can free both, even if converting
        // the second text throws.
        byte* block1 = NativeText.Write(str1, buffer1, out byte* text1), block2 = null;
        try
        {
            // Stands inside the try because the first block may already exist; a failure here must
            // still release it.
            block2 = NativeText.Write(str2, buffer2, out byte* text2);
            return func((nint)text1, (nint)text2, ctx);
        }
        finally
        {
            NativeMemory.Free(block1);
            NativeMemory.Free(block2);
        }
    }

    static NativeEntry s_crt_malloc = new("crt_malloc");
    public static nint crt_malloc(int size) => ((delegate* unmanaged[Cdecl]<int, nint>)s_crt_malloc.Address)(size);

    /// <summary>
    /// Returns memory to the allocator behind crt_malloc. Blocks from NativeMemory.Alloc belong to
    /// another pair of functions and must not be mixed in.
    /// </summary>
    static NativeEntry s_crt_free = new("crt_free");
    public static void crt_free(nint p) => ((delegate* unmanaged[Cdecl]<nint, void>)s_crt_free.Address)(p);

    static NativeEntry s_Morvek_DebugBreak = new("Morvek_DebugBreak");
    public static void Morvek_DebugBreak() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_DebugBreak.Address)();

    static NativeEntry s_Morvek_CrashMe = new("Morvek_CrashMe");
    public static void Morvek_CrashMe() => ((delegate* unmanaged[Cdecl]<void>)s_Morvek_CrashMe.Address)();

    /// <summary>
    /// Read it straight after the call that failed, since another call into the library may
    /// overwrite the value.
    /// </summary>
    static NativeEntry s_crt_errno = new("crt_errno");
    public static int crt_errno() => ((delegate* unmanaged[Cdecl]<int>)s_crt_errno.Address)();

    /// <summary>
    /// The category is one of the CRT.LC_ constants. A zero locale pointer asks without changing
    /// anything, and the text behind the result stays the property of the runtime.
    /// </summary>
    static NativeEntry s_crt_setlocale = new("crt_setlocale");
    public static nint crt_setlocale(int category, nint locale) =>
        ((delegate* unmanaged[Cdecl]<int, nint, nint>)s_crt_setlocale.Address)(category, locale);

    /// <summary>
    /// The limit counts wide characters in the target, not bytes. If it is reached first, no
    /// closing zero is written; input that is invalid in the current locale gives -1.
    /// </summary>
    static NativeEntry s_crt_mbstowcs = new("crt_mbstowcs");
    public static int crt_mbstowcs(nint dstwcs, nint srcmbs, nint max) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbstowcs.Address)(dstwcs, srcmbs, max);

    /// <summary>
    /// Here the limit counts bytes in the target, and -1 reports a character that the current
    /// locale cannot express.
    /// </summary>
    static NativeEntry s_crt_wcstombs = new("crt_wcstombs");
    public static int crt_wcstombs(nint dstmbs, nint srcwcs, nint max) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_wcstombs.Address)(dstmbs, srcwcs, max);

    /// <summary>
    /// The target needs room for CRT.MB_LEN_MAX bytes. One call carries one UTF-16 unit, passed as
    /// ushort to keep its value; a character such as U+1F600 consists of two units and does not fit
    /// in one call.
    /// </summary>
    static NativeEntry s_crt_wctomb = new("crt_wctomb");
    public static int crt_wctomb(nint mbc, char wc) => ((delegate* unmanaged[Cdecl]<nint, ushort, int>)s_crt_wctomb.Address)(mbc, wc);

    static NativeEntry s_crt_mbtowc = new("crt_mbtowc");
    public static int crt_mbtowc(nint wc, nint mbc, nint count) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, int>)s_crt_mbtowc.Address)(wc, mbc, count);

    /// <summary>
    /// Counts bytes up to the closing zero, not characters: "é" in UTF-8 has length 2.
    /// </summary>
    static NativeEntry s_crt_strlen = new("crt_strlen");
    public static int crt_strlen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_strlen.Address)(s);

    static NativeEntry s_crt_wcslen = new("crt_wcslen");
    public static int crt_wcslen(nint s) => ((delegate* unmanaged[Cdecl]<nint, int>)s_crt_wcslen.Address)(s);

    static NativeEntry s_crt_strerror = new("crt_strerror");
    static byte* _crt_strerror() => ((delegate* unmanaged[Cdecl]<byte*>)s_crt_strerror.Address)();

    /// <summary>
    /// Both texts must outlive the native call, which using ensures by releasing them only when the
    /// method exits. The flags and the answer pass through without being interpreted.
    /// </summary>
    static NativeEntry s_Morvek_MessageBox = new("Morvek_MessageBox");
    public static int Morvek_MessageBox(string? title, string? msg, uint flags)
    {
        using var titleText = new Utf8Argument(title);
        using var msgText = new Utf8Argument(msg);
        return ((delegate* unmanaged[Cdecl]<nint, nint, uint, int>)s_Morvek_MessageBox.Address)(titleText.Pointer, msgText.Pointer, flags);
    }

    /// <summary>
    /// The class, method and parameter texts are released on return, so the library may use their
    /// pointers only during the call. The args pointer stays the caller's to keep alive and must
    /// fit paramCode.
    /// </summary>
    static NativeEntry s_jni_call_java_class_method = new("jni_call_java_class_method");
    public static nint jni_call_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_java_class_method.Address)(
            classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    static NativeEntry s_jni_call_static_java_class_method = new("jni_call_static_java_class_method");
    public static nint jni_call_static_java_class_method(string? className, string? methodName, string? paramCode, nint args)
    {
        using var classNameText = new Utf8Argument(className);
        using var methodNameText = new Utf8Argument(methodName);
        using var paramCodeText = new Utf8Argument(paramCode);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_jni_call_static_java_class_method.Address)(
            classNameText.Pointer, methodNameText.Pointer, paramCodeText.Pointer, args);
    }

    /// <summary>
    /// The call has exactly two native arguments. Values for fmt have to lie behind args, because
    /// the cast does not describe a C variable argument list.
    /// </summary>
    static NativeEntry s_jni_test_varaiable_paramter = new("jni_test_varaiable_paramter");
    public static nint jni_test_varaiable_paramter(string? fmt, nint args)
    {
        using var fmtText = new Utf8Argument(fmt);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint>)s_jni_test_varaiable_paramter.Address)(fmtText.Pointer, args);
    }

    /// <summary>
    /// The function pointer does not keep the delegate alive. The caller must hold a reference to
    /// the hook, for example in a static field, for as long as native code may call it.
    /// </summary>
    static NativeEntry s_SigHandle_Setup = new("SigHandle_Setup");
    public static int SigHandle_Setup(SigHandleHook hook) =>
        ((delegate* unmanaged[Cdecl]<nint, int>)s_SigHandle_Setup.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    static NativeEntry s_SigHandle_BeginPCall = new("SigHandle_BeginPCall");
    public static int SigHandle_BeginPCall() => ((delegate* unmanaged[Cdecl]<int>)s_SigHandle_BeginPCall.Address)();

    static NativeEntry s_SigHandle_EndPCall = new("SigHandle_EndPCall");
    public static void SigHandle_EndPCall() => ((delegate* unmanaged[Cdecl]<void>)s_SigHandle_EndPCall.Address)();

    /// <summary>
    /// As with SigHandle_Setup, the hook must stay referenced by the caller after this returns, or
    /// the garbage collector may remove the code that the pointer leads to.
    /// </summary>
    static NativeEntry s_Morvek_SetupRequireDiskSpaceHook = new("Morvek_SetupRequireDiskSpaceHook");
    public static int Morvek_SetupRequireDiskSpaceHook(RequireDiskSpaceHook hook) =>
        ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_SetupRequireDiskSpaceHook.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    /// <summary>
    /// The long result can express more than the 2147483647 bytes at which an int ends.
    /// </summary>
    static NativeEntry s_Morvek_GetDiskFreeSpace = new("Morvek_GetDiskFreeSpace");
    public static long Morvek_GetDiskFreeSpace(nint path) =>
        ((delegate* unmanaged[Cdecl]<nint, long>)s_Morvek_GetDiskFreeSpace.Address)(path);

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
    public static void Morvek_Math_Mat4_Inverse(nint pout, nint _mat) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, void>)s_Morvek_Math_Mat4_Inverse.Address)(pout, _mat);

    static NativeEntry s_Morvek_Math_Mat4_Mul = new("Morvek_Math_Mat4_Mul");
    public static void Morvek_Math_Mat4_Mul(nint pout, nint _m1, nint _m2) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, void>)s_Morvek_Math_Mat4_Mul.Address)(pout, _m1, _m2);

    static NativeEntry s_Morvek_Math_Mat4_Mul_P3Array = new("Morvek_Math_Mat4_Mul_P3Array");
    public static void Morvek_Math_Mat4_Mul_P3Array(nint pout, nint _mat, nint _p3, int p3_array_len) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, int, void>)s_Morvek_Math_Mat4_Mul_P3Array.Address)(pout, _mat, _p3, p3_array_len);

    /// <summary>
    /// The native int is not turned into a bool; test it against zero and do not rely on the value
    /// 1.
    /// </summary>
    static NativeEntry s_Morvek_IO_IsFile = new("Morvek_IO_IsFile");
    public static int Morvek_IO_IsFile(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_IsFile.Address)(path);

    static NativeEntry s_Morvek_IO_DeleteFile = new("Morvek_IO_DeleteFile");
    public static int Morvek_IO_DeleteFile(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_DeleteFile.Address)(path);

    /// <summary>
    /// Both path pointers must be good at the same time, so conversions of the two have to be
    /// nested or made together.
    /// </summary>
    static NativeEntry s_Morvek_IO_RenameFile = new("Morvek_IO_RenameFile");
    public static int Morvek_IO_RenameFile(nint srcPath, nint dstPath) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_IO_RenameFile.Address)(srcPath, dstPath);

    /// <summary>
    /// The int result limits what can be reported to 2147483647 bytes; st_size in __stat is a long.
    /// </summary>
    static NativeEntry s_Morvek_IO_GetFileSize = new("Morvek_IO_GetFileSize");
    public static int Morvek_IO_GetFileSize(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_GetFileSize.Address)(path);

    /// <summary>
    /// The caller provides the memory at pstat and gives its size in bytes in statsize, so a change
    /// to the structure must be reflected in both.
    /// </summary>
    static NativeEntry s_Morvek_IO_GetFileStat = new("Morvek_IO_GetFileStat");
    public static int Morvek_IO_GetFileStat(nint path, nint pstat, int statsize) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int, int>)s_Morvek_IO_GetFileStat.Address)(path, pstat, statsize);

    static NativeEntry s_Morvek_IO_IsDirectory = new("Morvek_IO_IsDirectory");
    public static int Morvek_IO_IsDirectory(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_IsDirectory.Address)(path);

    static NativeEntry s_Morvek_IO_MakeDirectories = new("Morvek_IO_MakeDirectories");
    public static int Morvek_IO_MakeDirectories(nint path) =>
        ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_MakeDirectories.Address)(path);

    /// <summary>
    /// The caller must own at least size bytes at buff; the wrapper neither allocates nor measures
    /// the buffer.
    /// </summary>
    static NativeEntry s_Morvek_IO_ReadFileBytes = new("Morvek_IO_ReadFileBytes");
    public static int Morvek_IO_ReadFileBytes(nint path, nint buff, int size) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int, int>)s_Morvek_IO_ReadFileBytes.Address)(path, buff, size);

    /// <summary>
    /// Unlike the ref parameter of AB_Decompress, outFileSize is a bare address, so the caller has
    /// to pin or allocate its target. The offset is an int and cannot exceed 2147483647.
    /// </summary>
    static NativeEntry s_Morvek_IO_ReadFileBytesEx = new("Morvek_IO_ReadFileBytesEx");
    public static int Morvek_IO_ReadFileBytesEx(nint path, nint buff, int size, int offset, nint outFileSize) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int, int, nint, int>)s_Morvek_IO_ReadFileBytesEx.Address)(path, buff, size, offset, outFileSize);

    /// <summary>
    /// The result buffer needs 33 bytes. The public Morvek_MD5File supplies it and treats any
    /// result but zero as success.
    /// </summary>
    static NativeEntry s_Morvek_MD5File = new("Morvek_MD5File");
    static int _Morvek_MD5File(nint filename, byte* result) =>
        ((delegate* unmanaged[Cdecl]<nint, byte*, int>)s_Morvek_MD5File.Address)(filename, result);

    /// <summary>
    /// The path is already a native pointer, whereas the key is converted here and released on
    /// return. The result is a raw native pointer that the caller must keep track of.
    /// </summary>
    static NativeEntry s_BinFile_Read = new("BinFile_Read");
    public static nint BinFile_Read(nint path, string? key)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint>)s_BinFile_Read.Address)(path, keyText.Pointer);
    }

    static NativeEntry s_BinFile_ReadEx = new("BinFile_ReadEx");
    public static nint BinFile_ReadEx(nint path, string? key, nint headerParser, nint headerParserContext)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_BinFile_ReadEx.Address)(
            path, keyText.Pointer, headerParser, headerParserContext);
    }

    static NativeEntry s_BinFile_Free = new("BinFile_Free");
    public static void BinFile_Free(nint ptr) => ((delegate* unmanaged[Cdecl]<nint, void>)s_BinFile_Free.Address)(ptr);

    static NativeEntry s_BinFile_Create = new("BinFile_Create");
    public static int BinFile_Create(nint inFile, nint iconFile, nint outFile, string? key)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, int>)s_BinFile_Create.Address)(
            inFile, iconFile, outFile, keyText.Pointer);
    }

    /// <summary>
    /// The args pointer is the address of an UnzipArgs. Keep that structure in place, and keep the
    /// delegates behind its callbacks referenced, until the call returns.
    /// </summary>
    static NativeEntry s_Morvek_Unzip = new("Morvek_Unzip");
    public static int Morvek_Unzip(nint zipFilePath, nint outPath, int usage, nint args) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int, nint, int>)s_Morvek_Unzip.Address)(zipFilePath, outPath, usage, args);

    /// <summary>
    /// Starts work on single entries: the handle goes to Morvek_ZipFileSize and Morvek_UnzipFile,
    /// and finally to Morvek_ZipClose. The wrapper passes it on untested, so callers check it
    /// before use.
    /// </summary>
    static NativeEntry s_Morvek_ZipOpen = new("Morvek_ZipOpen");
    public static nint Morvek_ZipOpen(nint zipFilePath) => ((delegate* unmanaged[Cdecl]<nint, nint>)s_Morvek_ZipOpen.Address)(zipFilePath);

    static NativeEntry s_Morvek_ZipClose = new("Morvek_ZipClose");
    public static int Morvek_ZipClose(nint zipFileHandle) =>
        ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_ZipClose.Address)(zipFileHandle);

    static NativeEntry s_Morvek_ZipFileSize = new("Morvek_ZipFileSize");
    public static int Morvek_ZipFileSize(nint zipFileHandle, nint name) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_ZipFileSize.Address)(zipFileHandle, name);

    static NativeEntry s_Morvek_UnzipFile = new("Morvek_UnzipFile");
    public static int Morvek_UnzipFile(nint zipFileHandle, nint name, nint path, int flatten, int usage) =>
        ((delegate* unmanaged[Cdecl]<nint, nint, nint, int, int, int>)s_Morvek_UnzipFile.Address)(zipFileHandle, name, path, flatten, usage);

    static NativeEntry s_AB_Decompress = new("AB_Decompress");
    public static int AB_Decompress(nint inputFilePath, nint outputFilePath, ref int fileSize, int usage, nint context, nint abInfo)
    {
        // Pins the caller's int so that the garbage collector cannot move it while native code
        // holds its address. The pin ends with the call. Being a ref, the value also goes in, so
        // it must be set beforehand.
        fixed (int* fileSizePlace = &fileSize)
            return ((delegate* unmanaged[Cdecl]<nint, nint, int*, int, nint, nint, int>)s_AB_Decompress.Address)(
                inputFilePath, outputFilePath, fileSizePlace, usage, context, abInfo);
    }

    /// <summary>
    /// Has no path or handle argument, so the mask is not tied to one particular file.
    /// </summary>
    static NativeEntry s_AB_SetDecompressMask = new("AB_SetDecompressMask");
    public static int AB_SetDecompressMask(int mask) => ((delegate* unmanaged[Cdecl]<int, int>)s_AB_SetDecompressMask.Address)(mask);

    /// <summary>
    /// Two results come back: the offset as the return value and the size through the pinned
    /// fileSize.
    /// </summary>
    static NativeEntry s_AB_GetHeadOffset = new("AB_GetHeadOffset");
    public static int AB_GetHeadOffset(nint path, ref int fileSize)
    {
        fixed (int* fileSizePlace = &fileSize)
            return ((delegate* unmanaged[Cdecl]<nint, int*, int>)s_AB_GetHeadOffset.Address)(path, fileSizePlace);
    }

    /// <summary>
    /// The cdecl convention has to match the native caller, or the stack may be damaged on some
    /// platforms. An implementation should handle its own exceptions, since native frames lie
    /// between it and other managed code.
    /// </summary>
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int SigHandleHook(int code);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl), HostNativeFunctionWrapper]
    public delegate int RequireDiskSpaceHook(int usage, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl), HostNativeFunctionWrapper]
    public delegate void UnzipBegin_Callback(nint context);

    /// <summary>
    /// The path is a native pointer; copy its text during the callback if it is needed later.
    /// </summary>
    [UnmanagedFunctionPointer(CallingConvention.Cdecl), HostNativeFunctionWrapper]
    public delegate void UnzipProgress_Callback(nint path, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl), HostNativeFunctionWrapper]
    public delegate void UnzipEnd_Callback(nint context);

    /// <summary>Categories of crt_setlocale, and the most bytes of one character.</summary>
    public static class CRT
    {
        /// <summary>
        /// The Windows C runtime uses these numbers, and crt_setlocale sends them on unchanged, so
        /// their values are fixed.
        /// </summary>
        public const int LC_ALL = 0, LC_COLLATE = 1, LC_CTYPE = 2, LC_MONETARY = 3, LC_NUMERIC = 4, LC_TIME = 5;
        /// <summary>
        /// Both bounds are inclusive: 0 to 5 covers every category above.
        /// </summary>
        public const int LC_MIN = 0, LC_MAX = 5;
        public const int MB_LEN_MAX = 5;
    }

    /// <summary>
    /// Native code reads this memory directly, so the fields may not be reordered or resized. The
    /// names "a" and "b" in src_dirs take five bytes: a, zero, b, zero, zero.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct UnzipArgs
    {
        /// <summary>Zero-terminated names one after the other, closed by one more zero; null for none.</summary>
        public nint src_dirs, exclude_dirs;
        /// <summary>
        /// Function pointers for the begin, progress and end delegates declared above; storing them
        /// here does not keep those delegates alive.
        /// </summary>
        public nint on_begin, on_progress, on_end;
        public int scanonly, use_sub_unzip_path;
        /// <summary>
        /// These ints end at offset 60 when pointers have 8 bytes, so 4 bytes of padding come
        /// before context at 64.
        /// </summary>
        public int out_totalsize, out_totalwrote, out_filenum;
        public nint context;
    }

    /// <summary>
    /// Padding is part of the layout: where long is aligned to 8 bytes, 2 bytes follow st_gid and 4
    /// follow st_rdev, which puts st_size at 24 and makes the whole 56 bytes.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct __stat
    {
        public uint st_dev;
        public ushort st_ino, st_mode;
        public short st_nlink, st_uid, st_gid;
        public uint st_rdev;
        public long st_size, st_atime, st_mtime, st_ctime;
    }
}
