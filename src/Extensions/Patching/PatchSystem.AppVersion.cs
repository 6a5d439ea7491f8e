using System;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Modules;

public partial class PatchSystem
{
    const string LogGroupName = "@PatchSystem";

    /// <summary>Takes the place of the engine's version, unless it fails or answers an empty text.</summary>
    public static Func<string?>? overridedAppVersionProvider;

    /// <summary>The application's version, always three numbers.</summary>
    public static string GetAppVersion()
    {
        string? version = Utils.PRCall(overridedAppVersionProvider, null, LogGroupName);
        return GetFixedAppVersion(string.IsNullOrEmpty(version) ? Application.version : version);
    }

    /// <summary>Three numbers: parts that are none are left out, missing ones are 0.</summary>
    public static string GetFixedAppVersion(string? version)
    {
        var parts = (version ?? "").Split('.').Where(static part => uint.TryParse(part, out _));
        return string.Join('.', parts.Concat(["0", "0", "0"]).Take(3));
    }
}
