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
}
