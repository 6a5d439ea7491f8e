using System.Runtime.CompilerServices;

namespace Morvek.Core;

/// <summary>Facts about this build that scripts and reports read.</summary>
public static class BuildConfig
{
    public static string Name = "Release_NativeLua";
    public static string Path = FilePath();

    /// <summary>Set by name when the bundle runtime plugs itself in.</summary>
    public static bool _Pylonix_Enabled;

    static string FilePath([CallerFilePath] string path = "") => path;
}
