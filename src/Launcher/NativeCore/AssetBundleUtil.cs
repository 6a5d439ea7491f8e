using System;
using Morvek.Base;

namespace Morvek.NativeCore;

/// <summary>Decodes stored bundle files. The bundle runtime fetches the table by the name of this class.</summary>
public static class AssetBundleUtil
{
    /// <summary>There is no decoder for the file: it is to be used as it is.</summary>
    public const int ABDEC_INVALID_C_FUNCTION = -1000;

    static object[]? s_api;

    static AssetBundleUtil() => ULogFile.Shared.instance.Log("AssetBundleUtil.Setup, Has C bundle decoder : true");

    public static object[] GetInterface() => s_api ??=
    [
        new Func_ByRef<string, string, int, int, nint, nint, int>(_Decompress),
        new Func_ByRef<string, int, int>(_GetHeadOffset),
        new Func<int, int>(_SetDecompressMask),
    ];

    /// <summary>0 or more for a success; the size stays 0 when the library was not reached.</summary>
    public static int _Decompress(ref string inputFilePath, ref string outputFilePath, ref int fileSize, ref int usage, ref nint context, ref nint abInfo)
    {
        fileSize = 0;
        var (result, size) = NativePath.Call(inputFilePath, outputFilePath, (usage, context, abInfo), static (input, output, call) =>
        {
            int written = 0;
            int answer = DLLAPI.AB_Decompress(input, output, ref written, call.usage, call.context, call.abInfo);
            return (answer, written);
        });
        fileSize = size;
        return result;
    }

    /// <summary>Where the bundle begins in its file. A file that cannot be used gives a size below 1.</summary>
    public static int _GetHeadOffset(ref string path, ref int fileSize)
    {
        fileSize = -1;
        if (string.IsNullOrEmpty(path)) return -1;
        var (result, size) = NativePath.Call(path, 0, static (file, _) =>
        {
            int length = 0;
            int answer = DLLAPI.AB_GetHeadOffset(file, ref length);
            return (answer, length);
        });
        fileSize = size;
        return result;
    }

    public static int _SetDecompressMask(int mask) => Utils.PRCall(DLLAPI.AB_SetDecompressMask, mask, 0);
}
