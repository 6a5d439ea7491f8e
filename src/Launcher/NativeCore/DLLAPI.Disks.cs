using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_Morvek_SetupRequireDiskSpaceHook = new("Morvek_SetupRequireDiskSpaceHook");
    public static int Morvek_SetupRequireDiskSpaceHook(RequireDiskSpaceHook hook) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_SetupRequireDiskSpaceHook.Address)(Marshal.GetFunctionPointerForDelegate(hook));

    static NativeEntry s_Morvek_GetDiskFreeSpace = new("Morvek_GetDiskFreeSpace");
    public static long Morvek_GetDiskFreeSpace(nint path) => ((delegate* unmanaged[Cdecl]<nint, long>)s_Morvek_GetDiskFreeSpace.Address)(path);

    static NativeEntry s_Morvek_GetRemovableDiskPath = new("Morvek_GetRemovableDiskPath");
    public static nint Morvek_GetRemovableDiskPath() => ((delegate* unmanaged[Cdecl]<nint>)s_Morvek_GetRemovableDiskPath.Address)();
}
