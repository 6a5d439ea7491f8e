/*
 * Answers questions about the server environment by passing them to
 * "Assets.Plugins.Launcher.ApplicationWorkingEnv" through static delegates. The static constructor
 * starts the binding before the first static member is used, and the methods at the end then call
 * the delegates. While a delegate is null, its method gives null or false, so callers need no
 * check of the slots.
 */
using System;
using Morvek.Base;

namespace Assets.Plugins.Launcher;

/// <summary>The servers that the client talks to, as the layers below and the game see them.</summary>
public class ApplicationWorkingEnvAPI
{
    public enum EnvType { Internal = 0, Dev = 1, Prod = 2 }

    public interface IData
    {
        string GetCDN();
    }

    /// <summary>One complete set of addresses.</summary>
    public interface IEnvInfo
    {
        string GetName();
        EnvType GetEnvType();
        string GetLogUploadURL();
        string GetLoginServerURL();
        string GetApiServerURL();
        string GetWebURL();
        string GetAppStoreURL();
        string GetRemoteVersioningURL();
    }

    /// <summary>Stands in while there are no addresses.</summary>
    public sealed class EmptyEnv : Singleton<EmptyEnv>, IEnvInfo
    {
        public string GetName() => "";
        /// <summary>
        /// Internal has the value 0, so the type alone cannot tell a missing environment from an
        /// internal one. TryGetCurrent can, as it gives null.
        /// </summary>
        public EnvType GetEnvType() => EnvType.Internal;
        public string GetLogUploadURL() => "";
        public string GetLoginServerURL() => "";
        public string GetApiServerURL() => "";
        public string GetWebURL() => "";
        public string GetAppStoreURL() => "";
        public string GetRemoteVersioningURL() => "";
    }

    public static Func<bool, IData?>? API_TryGetData;
    public static Func<bool, IEnvInfo?>? API_TryGetCurrent;
    public static Func<bool>? API_IsDevEnv;

    static ApplicationWorkingEnvAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() =>
        Facade.Bind(typeof(ApplicationWorkingEnvAPI), "Assets.Plugins.Launcher.ApplicationWorkingEnv", AssemblyID.Assembly_Host_firstpass);

    public static IData? TryGetData(bool forceReload) => API_TryGetData?.Invoke(forceReload);
    public static IEnvInfo? TryGetCurrent(bool forceReload) => API_TryGetCurrent?.Invoke(forceReload);
    /// <summary>
    /// A null from an unfilled slot and a null from the implementation both end here as EmptyEnv,
    /// so the result can be used without a null check.
    /// </summary>
    public static IEnvInfo GetCurrent(bool forceReload) => TryGetCurrent(forceReload) ?? EmptyEnv.sharedInstance!;
    public static bool IsDevEnv() => API_IsDevEnv?.Invoke() ?? false;
}
