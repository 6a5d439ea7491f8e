/*
 * Unpacks zip archives in two ways: Morvek_Unzip handles an archive by its path in one call, while
 * Morvek_ZipOpen gives a handle for work on single entries. That handle goes to the size and
 * extraction calls and last to Morvek_ZipClose, after which it must not be used.
 */
namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    /// <summary>
    /// The args pointer carries the address of an UnzipArgs; the memory and any callbacks it names
    /// must stay alive until the call returns.
    /// </summary>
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
}
