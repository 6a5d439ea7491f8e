using System;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.NativeCore;

// The library calls these on a thread of its choice. No failure of a listener may pass through native code.
partial class UnzipHelper
{
    const int LongestRawName = 512;

    static readonly DLLAPI.UnzipBegin_Callback _onBegin = OnUnzipBegin;
    static readonly DLLAPI.UnzipProgress_Callback _onProgress = OnUnzipProgress;
    static readonly DLLAPI.UnzipEnd_Callback _onEnd = OnUnzipEnd;
    static readonly nint s_beginPointer = Marshal.GetFunctionPointerForDelegate(_onBegin);
    static readonly nint s_progressPointer = Marshal.GetFunctionPointerForDelegate(_onProgress);
    static readonly nint s_endPointer = Marshal.GetFunctionPointerForDelegate(_onEnd);

    static void OnUnzipBegin(nint ctx) => Tell(ctx, 0, static (helper, _) => helper.onBegin?.Invoke());

    static void OnUnzipEnd(nint ctx) => Tell(ctx, 0, static (helper, _) => helper.onEnd?.Invoke());

    static void OnUnzipProgress(nint pathptr, int size, nint ctx) =>
        Tell(ctx, (pathptr, size), static (helper, entry) => helper.onProgress?.Invoke(helper.showFileNameInProgress ? ReadName(entry.pathptr) : "", entry.size));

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
