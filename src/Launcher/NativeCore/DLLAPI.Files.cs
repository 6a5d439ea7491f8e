using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    static NativeEntry s_Morvek_IO_IsFile = new("Morvek_IO_IsFile");
    public static int Morvek_IO_IsFile(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_IsFile.Address)(path);

    static NativeEntry s_Morvek_IO_DeleteFile = new("Morvek_IO_DeleteFile");
    public static int Morvek_IO_DeleteFile(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_DeleteFile.Address)(path);

    static NativeEntry s_Morvek_IO_RenameFile = new("Morvek_IO_RenameFile");
    public static int Morvek_IO_RenameFile(nint srcPath, nint dstPath) => ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_IO_RenameFile.Address)(srcPath, dstPath);

    static NativeEntry s_Morvek_IO_GetFileSize = new("Morvek_IO_GetFileSize");
    public static int Morvek_IO_GetFileSize(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_GetFileSize.Address)(path);

    static NativeEntry s_Morvek_IO_GetFileStat = new("Morvek_IO_GetFileStat");
    public static int Morvek_IO_GetFileStat(nint path, nint pstat, int statsize) => ((delegate* unmanaged[Cdecl]<nint, nint, int, int>)s_Morvek_IO_GetFileStat.Address)(path, pstat, statsize);

    static NativeEntry s_Morvek_IO_IsDirectory = new("Morvek_IO_IsDirectory");
    public static int Morvek_IO_IsDirectory(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_IsDirectory.Address)(path);

    static NativeEntry s_Morvek_IO_MakeDirectories = new("Morvek_IO_MakeDirectories");
    public static int Morvek_IO_MakeDirectories(nint path) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_IO_MakeDirectories.Address)(path);

    static NativeEntry s_Morvek_IO_ReadFileBytes = new("Morvek_IO_ReadFileBytes");
    public static int Morvek_IO_ReadFileBytes(nint path, nint buff, int size) => ((delegate* unmanaged[Cdecl]<nint, nint, int, int>)s_Morvek_IO_ReadFileBytes.Address)(path, buff, size);

    static NativeEntry s_Morvek_IO_ReadFileBytesEx = new("Morvek_IO_ReadFileBytesEx");
    public static int Morvek_IO_ReadFileBytesEx(nint path, nint buff, int size, int offset, nint outFileSize) => ((delegate* unmanaged[Cdecl]<nint, nint, int, int, nint, int>)s_Morvek_IO_ReadFileBytesEx.Address)(path, buff, size, offset, outFileSize);

    static NativeEntry s_Morvek_MD5File = new("Morvek_MD5File");
    static int _Morvek_MD5File(nint filename, byte* result) => ((delegate* unmanaged[Cdecl]<nint, byte*, int>)s_Morvek_MD5File.Address)(filename, result);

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
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, nint>)s_BinFile_ReadEx.Address)(path, keyText.Pointer, headerParser, headerParserContext);
    }

    static NativeEntry s_BinFile_Free = new("BinFile_Free");
    public static void BinFile_Free(nint ptr) => ((delegate* unmanaged[Cdecl]<nint, void>)s_BinFile_Free.Address)(ptr);

    static NativeEntry s_BinFile_Create = new("BinFile_Create");
    public static int BinFile_Create(nint inFile, nint iconFile, nint outFile, string? key)
    {
        using var keyText = new Utf8Argument(key);
        return ((delegate* unmanaged[Cdecl]<nint, nint, nint, nint, int>)s_BinFile_Create.Address)(inFile, iconFile, outFile, keyText.Pointer);
    }

    static NativeEntry s_Morvek_Unzip = new("Morvek_Unzip");
    public static int Morvek_Unzip(nint zipFilePath, nint outPath, int usage, nint args) => ((delegate* unmanaged[Cdecl]<nint, nint, int, nint, int>)s_Morvek_Unzip.Address)(zipFilePath, outPath, usage, args);

    static NativeEntry s_Morvek_ZipOpen = new("Morvek_ZipOpen");
    public static nint Morvek_ZipOpen(nint zipFilePath) => ((delegate* unmanaged[Cdecl]<nint, nint>)s_Morvek_ZipOpen.Address)(zipFilePath);

    static NativeEntry s_Morvek_ZipClose = new("Morvek_ZipClose");
    public static int Morvek_ZipClose(nint zipFileHandle) => ((delegate* unmanaged[Cdecl]<nint, int>)s_Morvek_ZipClose.Address)(zipFileHandle);

    static NativeEntry s_Morvek_ZipFileSize = new("Morvek_ZipFileSize");
    public static int Morvek_ZipFileSize(nint zipFileHandle, nint name) => ((delegate* unmanaged[Cdecl]<nint, nint, int>)s_Morvek_ZipFileSize.Address)(zipFileHandle, name);

    static NativeEntry s_Morvek_UnzipFile = new("Morvek_UnzipFile");
    public static int Morvek_UnzipFile(nint zipFileHandle, nint name, nint path, int flatten, int usage) => ((delegate* unmanaged[Cdecl]<nint, nint, nint, int, int, int>)s_Morvek_UnzipFile.Address)(zipFileHandle, name, path, flatten, usage);

    static NativeEntry s_AB_Decompress = new("AB_Decompress");
    public static int AB_Decompress(nint inputFilePath, nint outputFilePath, ref int fileSize, int usage, nint context, nint abInfo)
    {
        fixed (int* fileSizePlace = &fileSize)
            return ((delegate* unmanaged[Cdecl]<nint, nint, int*, int, nint, nint, int>)s_AB_Decompress.Address)(inputFilePath, outputFilePath, fileSizePlace, usage, context, abInfo);
    }

    static NativeEntry s_AB_SetDecompressMask = new("AB_SetDecompressMask");
    public static int AB_SetDecompressMask(int mask) => ((delegate* unmanaged[Cdecl]<int, int>)s_AB_SetDecompressMask.Address)(mask);

    static NativeEntry s_AB_GetHeadOffset = new("AB_GetHeadOffset");
    public static int AB_GetHeadOffset(nint path, ref int fileSize)
    {
        fixed (int* fileSizePlace = &fileSize)
            return ((delegate* unmanaged[Cdecl]<nint, int*, int>)s_AB_GetHeadOffset.Address)(path, fileSizePlace);
    }

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int SigHandleHook(int code);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int RequireDiskSpaceHook(int usage, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipBegin_Callback(nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipProgress_Callback(nint path, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipEnd_Callback(nint context);

    /// <summary>Categories of crt_setlocale, and the most bytes of one character.</summary>
    public static class CRT
    {
        public const int LC_ALL = 0, LC_COLLATE = 1, LC_CTYPE = 2, LC_MONETARY = 3, LC_NUMERIC = 4, LC_TIME = 5;
        public const int LC_MIN = 0, LC_MAX = 5;
        public const int MB_LEN_MAX = 5;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct UnzipArgs
    {
        /// <summary>Zero-terminated names one after the other, closed by one more zero; null for none.</summary>
        public nint src_dirs, exclude_dirs;
        public nint on_begin, on_progress, on_end;
        public int scanonly, use_sub_unzip_path;
        public int out_totalsize, out_totalwrote, out_filenum;
        public nint context;
    }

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
