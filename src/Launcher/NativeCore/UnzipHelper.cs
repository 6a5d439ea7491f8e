using System;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>Extracts zip archives by the native library. Others fetch the table of single entries by the name of this class.</summary>
public sealed class UnzipHelper
{
    const int Failure = -1;

    const int LongestRawName = 512;

    static volatile bool s_isValid_Unzip = true;

    public string[]? srcDirs, excludeDirs;
    public Action? onBegin, onEnd;
    /// <summary>Hears the name (when asked for) and size of each entry, on the thread of the library's choice.</summary>
    public Action<string, int>? onProgress;
    public int outTotalsize, outTotalwrote, outFilenum;
    public bool scanOnly, useSubUnzipPath, showFileNameInProgress;

    static readonly DLLAPI.UnzipBegin_Callback s_onBegin = OnUnzipBegin;
    static readonly DLLAPI.UnzipProgress_Callback s_onProgress = OnUnzipProgress;
    static readonly DLLAPI.UnzipEnd_Callback s_onEnd = OnUnzipEnd;
    static readonly nint s_beginPointer = Marshal.GetFunctionPointerForDelegate(s_onBegin);
    static readonly nint s_progressPointer = Marshal.GetFunctionPointerForDelegate(s_onProgress);
    static readonly nint s_endPointer = Marshal.GetFunctionPointerForDelegate(s_onEnd);

    /// <summary>The four numbers that <see cref="Unzip"/> gives.</summary>
    public struct UnzipResult(int[] values)
    {
        public int error = values[0], fileCount = values[1], totalBytes = values[2], totalWroteBytes = values[3];
    }

    public static object[] GetInterfaces() =>
    [
        new Func<string, nint>(_ZipOpen),
        new Func<nint, int>(DLLAPI.Morvek_ZipClose),
        new Func<nint, string, int>(_ZipFileSize),
        new Func<nint, string, string, int, int, int>(_UnzipFile),
        new Func<string, string, int, nint, int>(_Unzip),
    ];

    public static int[] Unzip(
        string zipfile, string outpath, string[]? srcDirs, string[]? excludeDirs, Action? onBegin, Action<string, int>? onProgress, Action? onEnd,
        bool useSubUnzipPath, bool scanOnly, bool showFileNameInProgress, int usage)
    {
        int[] result = new int[4];
        var helper = new UnzipHelper
        {
            srcDirs = srcDirs, excludeDirs = excludeDirs, onBegin = onBegin, onProgress = onProgress, onEnd = onEnd,
            useSubUnzipPath = useSubUnzipPath, scanOnly = scanOnly, showFileNameInProgress = showFileNameInProgress,
        };
        result[0] = helper._Unzip(zipfile, outpath, usage);
        (result[1], result[2], result[3]) = (helper.outFilenum, helper.outTotalsize, helper.outTotalwrote);
        if (result[0] != 0)
        {
            ULogFile.Shared.instance.LogError(
                "Unzip( {0} ) -> '{1}' failed: errno = {2}, desc = '{3}'", zipfile, outpath, DLLAPI.crt_errno(), DLLAPI.crt_strerror());
        }
        return result;
    }

    public static nint _ZipOpen(string zipfilePath) => NativePath.Call(zipfilePath, 0, static (path, _) => DLLAPI.Morvek_ZipOpen(path));

    public static int _ZipFileSize(nint zipfile, string name) =>
        NativePath.Call(name, zipfile, static (entry, zip) => DLLAPI.Morvek_ZipFileSize(zip, entry));

    /// <summary>Gives the number of bytes written.</summary>
    public static int _UnzipFile(nint zipfile, string name, string path, int flatten, int usage) =>
        NativePath.Call(name, path, (zipfile, flatten, usage), static (entry, folder, call) =>
            DLLAPI.Morvek_UnzipFile(call.zipfile, entry, folder, call.flatten, call.usage));

    public static int _Unzip(string zipfilePath, string outPath, int usage, nint args) =>
        NativePath.Call(zipfilePath, outPath, (usage, args), static (zip, folder, call) => DLLAPI.Morvek_Unzip(zip, folder, call.usage, call.args));

    /// <summary>Gives 0 for a success. A library that could not be called is not called again.</summary>
    public unsafe int _Unzip(string zipfile, string outpath, int usage)
    {
        if (!s_isValid_Unzip) return Failure;
        var handle = GCHandle.Alloc(this);
        using var sources = new TextList(srcDirs);
        using var excluded = new TextList(excludeDirs);
        var args = new DLLAPI.UnzipArgs
        {
            src_dirs = sources.Pointer, exclude_dirs = excluded.Pointer,
            on_begin = s_beginPointer, on_progress = s_progressPointer, on_end = s_endPointer,
            scanonly = scanOnly ? 1 : 0, use_sub_unzip_path = useSubUnzipPath ? 1 : 0, context = GCHandle.ToIntPtr(handle),
        };
        try
        {
            return _Unzip(zipfile, outpath, usage, (nint)(&args));
        }
        catch (Exception e)
        {
            s_isValid_Unzip = false;
            ULogFile.Shared.instance.LogException(e);
            return Failure;
        }
        finally
        {
            handle.Free();
            (outTotalsize, outTotalwrote, outFilenum) = (args.out_totalsize, args.out_totalwrote, args.out_filenum);
        }
    }

    // The library calls these on a thread of its choice. No failure of a listener may pass through native code.

    static void OnUnzipBegin(nint ctx) => Tell(ctx, 0, static (helper, _) => helper.onBegin?.Invoke());

    static void OnUnzipEnd(nint ctx) => Tell(ctx, 0, static (helper, _) => helper.onEnd?.Invoke());

    static void OnUnzipProgress(nint pathptr, int size, nint ctx) =>
        Tell(ctx, (pathptr, size), static (helper, entry) =>
            helper.onProgress?.Invoke(helper.showFileNameInProgress ? ReadName(entry.pathptr) : "", entry.size));

    static void Tell<T>(nint ctx, T argument, Action<UnzipHelper, T> call)
    {
        try
        {
            if (ctx != 0 && GCHandle.FromIntPtr(ctx).Target is UnzipHelper helper) call(helper, argument);
        }
        catch (Exception)
        {
            // There is a call for each file of an archive: a listener that fails would fill the log.
        }
    }

    static unsafe string ReadName(nint text)
    {
        if (text == 0) return "";
        string name = Marshal.PtrToStringUTF8(text) ?? "";
        if (name.Length > 0) return name;
        var bytes = MemoryMarshal.CreateReadOnlySpanFromNullTerminated((byte*)text);
        return Encoding.Latin1.GetString(bytes[..Math.Min(bytes.Length, LongestRawName)]);
    }
}
