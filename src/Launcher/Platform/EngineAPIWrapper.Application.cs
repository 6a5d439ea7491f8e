using System;
using System.Threading;
using Engine;
using Morvek.Modules.PatchSystem;
using HostApplication = Engine.Application;

namespace Morvek.Base;

public partial class EngineAPIWrapper
{
    public static partial class Application
    {
        /// <summary>A preference above 0 makes the next start a clean one.</summary>
        internal const string Key_ClearCaches = "^-^__RESTART_APP_WITH_CLEAR_CACHE";

        const int SettleTimeMS = 1000;

        static bool? _isInternalEnv;
        static string _version = "";

        /// <summary>Takes the place of the engine's version, also when that was asked for before.</summary>
        public static Func<string?>? overridedAppVersionProvider
        {
            get;
            set => (field, _version) = (value, "");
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
            get => _isInternalEnv ?? false;
            set
            {
                ULogFile.Shared.instance.Log("EngineAPIWrapper.isInternalEnv = {0} -> {1}", _isInternalEnv?.ToString() ?? "null", value.ToString());
                _isInternalEnv = value;
            }
        }

        public static string version
        {
            get
            {
                if (_version.Length > 0) return _version;
                try
                {
                    string? version = overridedAppVersionProvider?.Invoke();
                    _version = string.IsNullOrEmpty(version) ? HostApplication.version : version;
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
                return _version;
            }
        }

        public static void OpenURL(string url) => HostApplication.OpenURL(url);

        /// <summary>Starts the game anew, after it has had time to write what it was asked to keep.</summary>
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
    }
}
