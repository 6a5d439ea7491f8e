using System;
using System.Runtime.InteropServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>The bracket around native calls that may fault. Others fetch the table by the name of this class.</summary>
public static class NativeSigHandler
{
    static readonly Func<int> s_begin = DLLAPI.SigHandle_BeginPCall;
    static readonly Func<int> s_end = End;

    static NativeSigHandler() => ULogFile.Shared.instance.Log("NativeSigHandler Setup.");

    public static object[] GetInterfaces() => [s_begin, s_end];

    /// <summary>The answer to a fault in native code: time for the log to be written, then a failure.</summary>
    public static int _SigHandleHook(int code)
    {
        ULogFile.Shared.instance.Log("Native SIGSEGV: {0}", code);
        Thread.Sleep(2000);
        throw new ExternalException("Native SIGSEGV raised.", code);
    }

    static int End()
    {
        DLLAPI.SigHandle_EndPCall();
        return 0;
    }
}
