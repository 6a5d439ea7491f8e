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

    static void OnUnzipBegin(nint ctx)
    {
        try
        {
            Find(ctx)?.onBegin?.Invoke();
        }
        catch (Exception)
        {
        }
    }

    static void OnUnzipEnd(nint ctx)
    {
        try
        {
            Find(ctx)?.onEnd?.Invoke();
        }
        catch (Exception)
        {
        }
    }

    static void OnUnzipProgress(nint pathptr, int size, nint ctx)
    {
        try
        {
            if (Find(ctx) is { onProgress: { } onProgress } helper) onProgress(helper.showFileNameInProgress ? ReadName(pathptr) : "", size);
        }
        catch (Exception)
        {
        }
    }

    static UnzipHelper? Find(nint ctx) => ctx == 0 ? null : GCHandle.FromIntPtr(ctx).Target as UnzipHelper;

    static unsafe string ReadName(nint text)
    {
        if (text == 0) return "";
        string name = Marshal.PtrToStringUTF8(text) ?? "";
        if (name.Length > 0) return name;
        var bytes = MemoryMarshal.CreateReadOnlySpanFromNullTerminated((byte*)text);
        return Encoding.Latin1.GetString(bytes[..Math.Min(bytes.Length, LongestRawName)]);
    }
}
