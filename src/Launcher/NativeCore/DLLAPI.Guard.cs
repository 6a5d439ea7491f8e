using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_SigHandle_Setup = new("SigHandle_Setup");
    public static int SigHandle_Setup(SigHandleHook hook) => ((delegate* unmanaged[Cdecl]<nint, int>)s_SigHandle_Setup.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    static NativeEntry s_SigHandle_BeginPCall = new("SigHandle_BeginPCall");
    public static int SigHandle_BeginPCall() => ((delegate* unmanaged[Cdecl]<int>)s_SigHandle_BeginPCall.Address)();

    static NativeEntry s_SigHandle_EndPCall = new("SigHandle_EndPCall");
    public static void SigHandle_EndPCall() => ((delegate* unmanaged[Cdecl]<void>)s_SigHandle_EndPCall.Address)();
}
