namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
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
}
