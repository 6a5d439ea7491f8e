using System;
using System.IO;

namespace Morvek.Base;

// Each call gives the hook that was there before; the log tells who took its place.
partial class StreamingAssetsLoader
{
    public static Func<string, (long, Stream?)>? SetFindPackageFileHook(Func<string, (long, Stream?)>? func, string file = "", int line = 0) =>
        SetHook(ref _FindPackageFileHook, func, nameof(SetFindPackageFileHook), file, line);

    public static Func<string, long>? SetPackageFileSizeHook(Func<string, long>? func, string file = "", int line = 0) =>
        SetHook(ref _GetPackageFileSizeHook, func, nameof(SetPackageFileSizeHook), file, line);

    public static Func<bool>? SetPackageInstallChecker(Func<bool>? func, string file = "", int line = 0) =>
        SetHook(ref _CheckPackageFileLoader, func, nameof(SetPackageInstallChecker), file, line);

    /// <summary>The same by name, for callers that cannot link to this class. An unknown name does nothing.</summary>
    /// <exception cref="InvalidCastException">The function has not the arguments and the result that the hook needs.</exception>
    public static Delegate? SetPackageFileAPI(string apiName, Delegate? func, string file = "", int line = 0)
    {
        Delegate? none = null;
        return apiName switch
        {
            "FindPackageFile" => SetHook(ref _FindPackageFileHook, func, apiName, file, line),
            "GetPackageFileSize" => SetHook(ref _GetPackageFileSizeHook, func, apiName, file, line),
            "CheckPackageFileLoader" => SetHook(ref _CheckPackageFileLoader, func, apiName, file, line),
            "RunPackageFileCommand" => SetHook(ref _RunPackageFileCommandHook, func, apiName, file, line),
            _ => SetHook(ref none, null, apiName, file, line),
        };
    }

    static T? SetHook<T>(ref T? hook, Delegate? func, string name, string file, int line) where T : Delegate
    {
        ULogFile.Shared.instance.Log("StreamingAssetsLoader.{0}\n{1}:({2})", name, file, line);
        T? previous = hook;
        hook = (T?)func;
        return previous;
    }
}
