using System;
using System.Threading;
using Engine;
using Morvek.Modules.PatchSystem;
using HostApplication = Engine.Application;
using HostSystemInfo = Engine.SystemInfo;

namespace Morvek.Base;

/// <summary>The platform layer: application and device services, for the facades that are bound to it by name.</summary>
public class EngineAPIWrapper : EngineAPIWrapperBase
{
    public static class Application
    {
        /// <summary>A preference: above 0 the next start deletes all caches.</summary>
        internal const string Key_ClearCaches = "^-^__RESTART_APP_WITH_CLEAR_CACHE";

        const int SettleTimeMS = 1000;

        static bool? s_isInternalEnv;
        static string s_version = "";

        /// <summary>Takes the place of the engine's version, also when that was asked for before.</summary>
        public static Func<string?>? overridedAppVersionProvider
        {
            get;
            set => (field, s_version) = (value, "");
        }

        public static bool isWifiEnabled => HostApplication.internetReachability == NetworkReachability.ReachableViaLocalAreaNetwork;

        // This build carries none of the mini-game runtimes.
        public static bool isBDMiniProgram => false;
        public static bool isBDMiniProgramRuntime => false;
        public static bool isBDMiniProgramDebugEnabled => false;
        public static bool isHWMiniProgram => false;
        public static bool isHWMiniProgramRuntime => false;
        public static bool isHWMiniProgramDebugEnabled => false;
        public static bool isWXMiniProgram => false;
        public static bool isWXMiniProgramRuntime => false;
        public static bool isWXMiniProgramDebugEnabled => false;
        public static bool isKSMiniProgram => false;
        public static bool isKSMiniProgramRuntime => false;
        public static bool isKSMiniProgramDebugEnabled => false;
        public static WeChatPlatform wxPlatform => WeChatPlatform.none;
        public static ByteDancePlatform bdPlatform => ByteDancePlatform.none;
        public static ByteDancePlatform byteDancePlatform => bdPlatform;
        public static HuaweiQuickAppPlatform hwPlatform => HuaweiQuickAppPlatform.none;
        public static KuaiShouPlatform ksPlatform => KuaiShouPlatform.none;

        /// <summary>Whether the device sits in the developers' network; the start finds out.</summary>
        public static bool isInternalEnv
        {
            get => s_isInternalEnv ?? false;
            set
            {
                ULogFile.Shared.instance.Log("EngineAPIWrapper.isInternalEnv = {0} -> {1}", s_isInternalEnv?.ToString() ?? "null", value.ToString());
                s_isInternalEnv = value;
            }
        }

        public static string version
        {
            get
            {
                if (s_version.Length > 0) return s_version;
                try
                {
                    string? version = overridedAppVersionProvider?.Invoke();
                    s_version = string.IsNullOrEmpty(version) ? HostApplication.version : version;
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
                return s_version;
            }
        }

        public static void OpenURL(string url) => HostApplication.OpenURL(url);

        /// <summary>Restarts the game, after it has had time to write its files.</summary>
        public static bool Reboot(bool clearCaches)
        {
            if (clearCaches) LocalPrefs.SetInt(Key_ClearCaches, 1);
            LocalPrefs.Save();
            Thread.Sleep(SettleTimeMS);
            try
            {
                HostApplication.Restart();
                return true;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
                return false;
            }
        }

        public static string GetFullVersionText() => GetFullVersionText(out _, out _, out _);

        /// <summary>What players read to support: the application's version and that of its data.</summary>
        public static string GetFullVersionText(out string appVersion, out int resVersion, out string debugTag)
        {
            (appVersion, resVersion, debugTag) = (PatchSystem.GetAppVersion(), PatchSystem.IsEnabled() ? ReadResourceVersion() : -1, "");
            if (resVersion < 0)
            {
                RuntimePrefsAPI.TryGetValue("CURRENT_ASSETS_VERSION", out resVersion);
                if (RuntimePrefsAPI.TryGetValue("CURRENT_ASSETS_VERSION_DEBUG", out bool isDebug) && isDebug) debugTag = "*";
            }
            return $"{appVersion}-{resVersion}{debugTag}";
        }

        static int ReadResourceVersion()
        {
            using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            string text = StreamingAssetsLoader.LoadText(AssetsVersionManifest.FileName);
            if (text.Length == 0) return -1;
            try
            {
                return AssetsVersionManifest.Read(text).version;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
                return -1;
            }
        }

        /// <summary>For the layers below, which know only the facade.</summary>
        public static void ExportAPIs()
        {
            ApplicationAPI.API_get_isWifiEnabled = () => isWifiEnabled;
            ApplicationAPI.API_get_isBDMiniProgram = ApplicationAPI.API_get_isBDMiniProgramRuntime = () => isBDMiniProgramRuntime;
            ApplicationAPI.API_get_isHWMiniProgram = ApplicationAPI.API_get_isHWMiniProgramRuntime = () => isHWMiniProgramRuntime;
            ApplicationAPI.API_get_isWXMiniProgram = ApplicationAPI.API_get_isWXMiniProgramRuntime = () => isWXMiniProgramRuntime;
            ApplicationAPI.API_get_isKSMiniProgram = ApplicationAPI.API_get_isKSMiniProgramRuntime = () => isKSMiniProgramRuntime;
            ApplicationAPI.API_get_isBDMiniProgramDebugEnabled = () => isBDMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isHWMiniProgramDebugEnabled = () => isHWMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isWXMiniProgramDebugEnabled = () => isWXMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isKSMiniProgramDebugEnabled = () => isKSMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isInternalEnv = () => isInternalEnv;
            ApplicationAPI.API_get_version = () => version;
            ApplicationAPI.API_get_wxPlatform = () => wxPlatform;
            ApplicationAPI.API_get_bdPlatform = () => bdPlatform;
            ApplicationAPI.API_get_hwPlatform = () => hwPlatform;
            ApplicationAPI.API_get_ksPlatform = () => ksPlatform;
            ApplicationAPI.API_OpenURL = OpenURL;
            ApplicationAPI.API_Reboot = Reboot;
            ApplicationAPI.API_GetFullVersionText = GetFullVersionText;
        }
    }

    /// <summary>The values that live as long as the process, under the name that the other services have too.</summary>
    public static class RuntimePrefs
    {
        public static void Set<T>(string? name, T value) => RuntimePrefsAPI.Set(name, value);
        public static bool TryGetValue<T>(string? name, out T? value) => RuntimePrefsAPI.TryGetValue(name, out value);
        public static bool HasValue(string? name) => RuntimePrefsAPI.HasValue(name);
        public static bool Remove(string? name) => RuntimePrefsAPI.Remove(name);
    }

    public static class SystemInfo
    {
        public const string LocalPrefsKey_DeviceID = "LOCALPREFS_KEY_DEVICE_ID";

        internal const string Unsupported = "n/a";

        /// <summary>The name under which the values of this run hold an id in place of the device's.</summary>
        internal const string RuntimeIdKey = "SystemInfo.deviceUniqueIdentifier";

        static string s_deviceUniqueIdentifier = "";

        public static string deviceUniqueIdentifier => GetDeviceUniqueIdentifier();

        /// <summary>The device's own id. A device without one gets an id that is made once and kept.</summary>
        public static string GetDeviceUniqueIdentifier()
        {
            if (s_deviceUniqueIdentifier.Length > 0) return s_deviceUniqueIdentifier;
            try
            {
                string id = HostSystemInfo.deviceUniqueIdentifier;
                s_deviceUniqueIdentifier = id == Unsupported ? GetGeneratedId() : id;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
            return s_deviceUniqueIdentifier;
        }

        /// <summary>The id that somebody set for this run, else the device's.</summary>
        public static string GetRuntimeDeviceUniqueIdentifier() =>
            RuntimePrefsAPI.TryGetValue(RuntimeIdKey, out string? id) ? id ?? "" : GetDeviceUniqueIdentifier();

        public static void ExportAPIs()
        {
            SystemInfoAPI.API_get_deviceUniqueIdentifier = SystemInfoAPI.API_GetDeviceUniqueIdentifier = GetDeviceUniqueIdentifier;
            SystemInfoAPI.API_GetRuntimeDeviceUniqueIdentifier = GetRuntimeDeviceUniqueIdentifier;
        }

        static string GetGeneratedId()
        {
            if (UDebug.enabled) UDebug.LogWarning("This device has no identifier of its own.");
            string stored = LocalPrefs.GetString(LocalPrefsKey_DeviceID);
            if (stored.Length > 0)
            {
                ULogFile.Shared.instance.Log("The device goes by the identifier that was made for it.");
                return stored;
            }
            string id = EngineAPIWrapperInternal.SystemInfoInternal.GenerateDeviceUniqueIdentifier(false, true, false);
            LocalPrefs.SetString(LocalPrefsKey_DeviceID, id);
            LocalPrefs.Save();
            if (UDebug.Ensure(LocalPrefs.GetString(LocalPrefsKey_DeviceID) == id, memberName: nameof(GetDeviceUniqueIdentifier))) return id;
            PlayerPrefs.SetString(LocalPrefsKey_DeviceID, id);
            PlayerPrefs.Save();
            return id;
        }
    }
}
