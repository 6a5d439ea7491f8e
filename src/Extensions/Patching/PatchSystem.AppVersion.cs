using System;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public partial class PatchSystem
{
    /// <summary>Takes the place of the engine's version, unless it fails or answers an empty text.</summary>
    public static Func<string?>? overridedAppVersionProvider;

    /// <summary>The application's version, always three numbers.</summary>
    public static string GetAppVersion()
    {
        string? version = Utils.PRCall(overridedAppVersionProvider, null, GroupName);
        return GetFixedAppVersion(string.IsNullOrEmpty(version) ? Application.version : version);
    }

    /// <summary>Three numbers: parts that are none are left out, missing ones are 0.</summary>
    public static string GetFixedAppVersion(string? version)
    {
        var parts = (version ?? "").Split('.').Where(static part => uint.TryParse(part, out _));
        return string.Join('.', parts.Concat(["0", "0", "0"]).Take(3));
    }

    /// <summary>The version as one number that compares; each part counts up to 999.</summary>
    public static long VersionToNumber(string? version)
    {
        long number = 0;
        foreach (string part in GetFixedAppVersion(version).Split('.')) number = number * 1000 + (int.TryParse(part, out int value) ? Math.Clamp(value, 0, 999) : 0);
        return number;
    }

    /// <summary>In a browser the server always sends the newest data.</summary>
    public static bool IsEnabled() => Application.platform != RuntimePlatform.WebGLPlayer;
}
