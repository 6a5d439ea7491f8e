using System.Collections.Generic;
using Engine;

namespace NativeCore;

/// <summary>
/// The native core library as a table of C functions. Callers find them by name, as they would in a shared library, and a shared
/// library of the same name goes before this table.
/// </summary>
public static unsafe class CoreLibrary
{
    public const string Name = "Morvek_NativeCore";

    public static void Register() => NativeModules.Register(Name, Functions);

    static Dictionary<string, nint> Functions => new()
    {
        ["AB_Decompress"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int*, int, nint, BundleInfo*, int>)&BundleFunctions.Decompress,
        ["AB_SetDecompressMask"] = (nint)(delegate* unmanaged[Cdecl]<int, int>)&BundleFunctions.SetDecompressMask,
        ["AB_GetHeadOffset"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int*, int>)&BundleFunctions.GetHeadOffset,

        ["BinFile_Read"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, byte*>)&PackedFileFunctions.Read,
        ["BinFile_ReadEx"] =
            (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, delegate* unmanaged[Cdecl]<nint, byte**, int*, int>, nint, byte*>)
                &PackedFileFunctions.ReadBehindHeader,
        ["BinFile_Free"] = (nint)(delegate* unmanaged[Cdecl]<void*, void>)&PackedFileFunctions.Free,
        ["BinFile_Create"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, byte*, byte*, int>)&PackedFileFunctions.Create,

        ["Morvek_Unzip"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int, UnzipArgs*, int>)&ZipFunctions.Unzip,
        ["Morvek_ZipOpen"] = (nint)(delegate* unmanaged[Cdecl]<byte*, nint>)&ZipFunctions.Open,
        ["Morvek_ZipClose"] = (nint)(delegate* unmanaged[Cdecl]<nint, int>)&ZipFunctions.Close,
        ["Morvek_ZipFileSize"] = (nint)(delegate* unmanaged[Cdecl]<nint, byte*, int>)&ZipFunctions.GetSize,
        ["Morvek_UnzipFile"] = (nint)(delegate* unmanaged[Cdecl]<nint, byte*, byte*, int, int, int>)&ZipFunctions.Extract,

        ["Morvek_JSONParseFromFile"] = (nint)(delegate* unmanaged[Cdecl]<byte*, JsonHandler*, int>)&JsonFunctions.ParseFile,
        ["Morvek_JSONParseFromString"] = (nint)(delegate* unmanaged[Cdecl]<byte*, JsonHandler*, int>)&JsonFunctions.ParseText,

        ["Morvek_IO_IsFile"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&FileFunctions.IsFile,
        ["Morvek_IO_DeleteFile"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&FileFunctions.Delete,
        ["Morvek_IO_RenameFile"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int>)&FileFunctions.Rename,
        ["Morvek_IO_GetFileSize"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&FileFunctions.GetSize,
        ["Morvek_IO_GetFileStat"] = (nint)(delegate* unmanaged[Cdecl]<byte*, FileStatus*, int, int>)&FileFunctions.GetStatus,
        ["Morvek_IO_IsDirectory"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&FileFunctions.IsFolder,
        ["Morvek_IO_MakeDirectories"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&FileFunctions.MakeFolders,
        ["Morvek_IO_ReadFileBytes"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int, int>)&FileFunctions.Read,
        ["Morvek_IO_ReadFileBytesEx"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int, int, int*, int>)&FileFunctions.ReadAt,
        ["Morvek_MD5File"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, int>)&FileFunctions.Digest,

        ["Morvek_SetupRequireDiskSpaceHook"] = (nint)(delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int>, int>)&DiskSpace.SetHook,
        ["Morvek_GetDiskFreeSpace"] = (nint)(delegate* unmanaged[Cdecl]<byte*, long>)&DiskSpace.GetFree,
        ["Morvek_GetRemovableDiskPath"] = (nint)(delegate* unmanaged[Cdecl]<byte*>)&DiskSpace.GetRemovableDisk,

        ["crt_malloc"] = (nint)(delegate* unmanaged[Cdecl]<int, void*>)&RuntimeFunctions.Allocate,
        ["crt_free"] = (nint)(delegate* unmanaged[Cdecl]<void*, void>)&RuntimeFunctions.Free,
        ["crt_errno"] = (nint)(delegate* unmanaged[Cdecl]<int>)&RuntimeFunctions.GetError,
        ["crt_strerror"] = (nint)(delegate* unmanaged[Cdecl]<byte*>)&RuntimeFunctions.GetErrorText,
        ["crt_setlocale"] = (nint)(delegate* unmanaged[Cdecl]<int, byte*, byte*>)&RuntimeFunctions.SetLocale,
        ["crt_mbstowcs"] = (nint)(delegate* unmanaged[Cdecl]<char*, byte*, nint, int>)&WideTextFunctions.Widen,
        ["crt_wcstombs"] = (nint)(delegate* unmanaged[Cdecl]<byte*, char*, nint, int>)&WideTextFunctions.Narrow,
        ["crt_wctomb"] = (nint)(delegate* unmanaged[Cdecl]<byte*, ushort, int>)&WideTextFunctions.NarrowOne,
        ["crt_mbtowc"] = (nint)(delegate* unmanaged[Cdecl]<char*, byte*, nint, int>)&WideTextFunctions.WidenOne,
        ["crt_strlen"] = (nint)(delegate* unmanaged[Cdecl]<byte*, int>)&WideTextFunctions.GetLength,
        ["crt_wcslen"] = (nint)(delegate* unmanaged[Cdecl]<char*, int>)&WideTextFunctions.GetWideLength,

        ["Morvek_Math_Mat4_Inverse"] = (nint)(delegate* unmanaged[Cdecl]<Engine.Matrix4x4*, Engine.Matrix4x4*, void>)&MatrixFunctions.Invert,
        ["Morvek_Math_Mat4_Mul"] = (nint)(delegate* unmanaged[Cdecl]<Engine.Matrix4x4*, Engine.Matrix4x4*, Engine.Matrix4x4*, void>)&MatrixFunctions.Multiply,
        ["Morvek_Math_Mat4_Mul_P3Array"] =
            (nint)(delegate* unmanaged[Cdecl]<Engine.Vector3*, Engine.Matrix4x4*, Engine.Vector3*, int, void>)&MatrixFunctions.MovePoints,

        ["SigHandle_Setup"] = (nint)(delegate* unmanaged[Cdecl]<nint, int>)&ProcessFunctions.SetFaultHook,
        ["SigHandle_BeginPCall"] = (nint)(delegate* unmanaged[Cdecl]<int>)&ProcessFunctions.BeginGuard,
        ["SigHandle_EndPCall"] = (nint)(delegate* unmanaged[Cdecl]<void>)&ProcessFunctions.EndGuard,
        ["Morvek_DebugBreak"] = (nint)(delegate* unmanaged[Cdecl]<void>)&ProcessFunctions.Break,
        ["Morvek_CrashMe"] = (nint)(delegate* unmanaged[Cdecl]<void>)&ProcessFunctions.Crash,
        ["Morvek_MessageBox"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, uint, int>)&ProcessFunctions.ShowMessage,
        ["jni_call_java_class_method"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, byte*, nint, nint>)&ProcessFunctions.CallJava,
        ["jni_call_static_java_class_method"] = (nint)(delegate* unmanaged[Cdecl]<byte*, byte*, byte*, nint, nint>)&ProcessFunctions.CallJava,
        ["jni_test_varaiable_paramter"] = (nint)(delegate* unmanaged[Cdecl]<byte*, nint, nint>)&ProcessFunctions.TestJava,
    };
}
