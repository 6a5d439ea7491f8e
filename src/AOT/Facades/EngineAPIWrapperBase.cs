/*
 * Lets lower layers use platform services of the launcher without referring to its classes.
 * ApplicationAPI and SystemInfoAPI hold public delegate fields; the first touch of either runs its
 * static constructor, whose ExportAPIs has Facade.Bind find the implementing class by name and
 * call its static ExportAPIs. Properties and methods then read the fields at each call and fall
 * back to a fixed answer while one is null, so a later binding takes effect at once.
 * RuntimePrefsAPI binds nothing: it holds one Dataset in memory, shared by its callers.
 */
using System;
using Engine;

namespace Morvek.Base;

/// <summary>What the launcher's platform services offer to the layers below them, and a store of values that live as long as the process.</summary>
public class EngineAPIWrapperBase
{
    // The runtimes that a web build can run in tell their platform with the same numbers.
    public enum WeChatPlatform { none, devtools, windows, ios, android, mac }
    /// <summary>
    /// Keep none first: the platform properties answer default, which is 0, while unbound. Counting
    /// up from there gives devtools 1, windows 2, ios 3, android 4 and mac 5, and a member put in
    /// between would shift those after it.
    /// </summary>
    public enum ByteDancePlatform { none, devtools, windows, ios, android, mac }
    public enum HuaweiQuickAppPlatform { none, devtools, windows, ios, android, mac }
    public enum KuaiShouPlatform { none, devtools, windows, ios, android, mac }

    /// <summary>
    /// A named delegate, since Func cannot carry out parameters.
    /// </summary>
    public delegate string? GetFullVersionTextFunc(out string appVersion, out int resVersion, out string debugTag);

    /// <summary>The application services of the launcher's platform layer. Unbound members answer false, 0 or an empty text.</summary>
    public static class ApplicationAPI
    {
        public static Func<bool>? API_get_isWifiEnabled;
        public static Func<bool>? API_get_isBDMiniProgram, API_get_isBDMiniProgramRuntime, API_get_isBDMiniProgramDebugEnabled;
        public static Func<bool>? API_get_isHWMiniProgram, API_get_isHWMiniProgramRuntime, API_get_isHWMiniProgramDebugEnabled;
        public static Func<bool>? API_get_isWXMiniProgram, API_get_isWXMiniProgramRuntime, API_get_isWXMiniProgramDebugEnabled;
        public static Func<bool>? API_get_isKSMiniProgram, API_get_isKSMiniProgramRuntime, API_get_isKSMiniProgramDebugEnabled;
        public static Func<bool>? API_get_isInternalEnv;
        public static Func<string?>? API_get_version;
        public static Func<WeChatPlatform>? API_get_wxPlatform;
        public static Func<ByteDancePlatform>? API_get_bdPlatform;
        public static Func<HuaweiQuickAppPlatform>? API_get_hwPlatform;
        public static Func<KuaiShouPlatform>? API_get_ksPlatform;
        public static Action<string>? API_OpenURL;
        public static Func<bool, bool>? API_Reboot;
        public static GetFullVersionTextFunc? API_GetFullVersionText;

        /// <summary>
        /// Runs once, before the first use of a static member; an exception that escaped here would
        /// leave the class unusable for the rest of the process.
        /// </summary>
        static ApplicationAPI() => Utils.PCall(ExportAPIs);

        /// <summary>
        /// If the first try came before the module was loaded, this has to be called again: the
        /// properties do not repeat it.
        /// </summary>
        public static void ExportAPIs() => Facade.Bind(typeof(ApplicationAPI), "Morvek.Base.EngineAPIWrapper+Application", AssemblyID.Assembly_Host_firstpass);

        public static bool isWifiEnabled => API_get_isWifiEnabled?.Invoke() ?? false;
        public static bool isBDMiniProgram => API_get_isBDMiniProgram?.Invoke() ?? false;
        public static bool isBDMiniProgramRuntime => API_get_isBDMiniProgramRuntime?.Invoke() ?? false;
        public static bool isBDMiniProgramDebugEnabled => API_get_isBDMiniProgramDebugEnabled?.Invoke() ?? false;
        public static bool isHWMiniProgram => API_get_isHWMiniProgram?.Invoke() ?? false;
        public static bool isHWMiniProgramRuntime => API_get_isHWMiniProgramRuntime?.Invoke() ?? false;
        public static bool isHWMiniProgramDebugEnabled => API_get_isHWMiniProgramDebugEnabled?.Invoke() ?? false;
        public static bool isWXMiniProgram => API_get_isWXMiniProgram?.Invoke() ?? false;
        public static bool isWXMiniProgramRuntime => API_get_isWXMiniProgramRuntime?.Invoke() ?? false;
        public static bool isWXMiniProgramDebugEnabled => API_get_isWXMiniProgramDebugEnabled?.Invoke() ?? false;
        public static bool isKSMiniProgram => API_get_isKSMiniProgram?.Invoke() ?? false;
        public static bool isKSMiniProgramRuntime => API_get_isKSMiniProgramRuntime?.Invoke() ?? false;
        public static bool isKSMiniProgramDebugEnabled => API_get_isKSMiniProgramDebugEnabled?.Invoke() ?? false;
        public static bool isInternalEnv => API_get_isInternalEnv?.Invoke() ?? false;
        public static string version => API_get_version?.Invoke() ?? "";
        public static WeChatPlatform wxPlatform => API_get_wxPlatform?.Invoke() ?? default;
        public static ByteDancePlatform bdPlatform => API_get_bdPlatform?.Invoke() ?? default;
        public static HuaweiQuickAppPlatform hwPlatform => API_get_hwPlatform?.Invoke() ?? default;
        public static KuaiShouPlatform ksPlatform => API_get_ksPlatform?.Invoke() ?? default;

        public static void OpenURL(string url) => API_OpenURL?.Invoke(url);
        /// <summary>
        /// False means either that nothing is bound or that the bound function said so.
        /// </summary>
        public static bool Reboot(bool clearCaches) => API_Reboot?.Invoke(clearCaches) ?? false;

        public static string GetFullVersionText() => GetFullVersionText(out _, out _, out _);

        /// <summary>
        /// Unbound, this returns an empty text with appVersion "", resVersion -1 and debugTag "".
        /// These are set before the call because ?. may skip it, and out parameters have to be
        /// assigned on each path.
        /// </summary>
        public static string GetFullVersionText(out string appVersion, out int resVersion, out string debugTag)
        {
            (appVersion, resVersion, debugTag) = ("", -1, "");
            return API_GetFullVersionText?.Invoke(out appVersion, out resVersion, out debugTag) ?? "";
        }

        /// <summary>The features that turn a web build into one for a mini-game runtime.</summary>
        public static string[] GetValidWebGLVariantSymbols() =>
            ["ENABLE_SDKPACKAGE_WX_MINIGAME", "ENABLE_SDKPACKAGE_BYTEDANCE_BGDT_CP", "ENABLE_SDKPACKAGE_HW_WASM_SDK", "ENABLE_SDKPACKAGE_KS_WASM_SDK"];

        /// <summary>
        /// Counts as native only when none of the four mini-program flags is set. A WebGL build
        /// with isWXMiniProgram true gives false; while the flags are unbound they are all false,
        /// and the build group alone decides.
        /// </summary>
        public static bool isNativeWebGL => EngineUtils.buildPlatformGroup == BuildPlatformGroup.WebGL && !isAnyMiniProgram;
        /// <summary>
        /// Narrower than isNativeWebGL: with the WebGL build group but another running platform
        /// this is false.
        /// </summary>
        public static bool isNativeWebGLRuntime => isNativeWebGL && EngineUtils.platform == RuntimePlatform.WebGLPlayer;

        /// <summary>
        /// A further mini-game runtime has to be added here too, or its builds would count as
        /// native web.
        /// </summary>
        static bool isAnyMiniProgram => isBDMiniProgram || isHWMiniProgram || isWXMiniProgram || isKSMiniProgram;
    }

    /// <summary>Values by name, of any type that a dataset holds. Never written to storage. Main thread only.</summary>
    public static class RuntimePrefsAPI
    {
        /// <summary>
        /// Null until the first Set with a usable name; the other methods test for that and do not
        /// create it.
        /// </summary>
        static Dataset? s_storage;

        public static void Set<T>(string? name, T value)
        {
            if (string.IsNullOrEmpty(name)) return;
            s_storage ??= new Dataset();
            s_storage.Set(name, value);
        }

        public static bool TryGetValue<T>(string? name, out T? value)
        {
            if (s_storage != null && !string.IsNullOrEmpty(name)) return s_storage.TryGetValue(name, out value);
            value = default;
            return false;
        }

        public static bool HasValue(string? name) => s_storage != null && !string.IsNullOrEmpty(name) && s_storage.Contains(name);

        public static bool Remove(string? name) => s_storage != null && !string.IsNullOrEmpty(name) && s_storage.Remove(name);
    }

    /// <summary>The device's ids, from the launcher's platform layer; empty texts while it is not there.</summary>
    public static class SystemInfoAPI
    {
        public static Func<string?>? API_get_deviceUniqueIdentifier;
        public static Func<string?>? API_GetDeviceUniqueIdentifier;
        public static Func<string?>? API_GetRuntimeDeviceUniqueIdentifier;

        static SystemInfoAPI() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Facade.Bind(typeof(SystemInfoAPI), "Morvek.Base.EngineAPIWrapper+SystemInfo", AssemblyID.Assembly_Host_firstpass);

        /// <summary>
        /// An empty text stands for an unbound field and for a null result alike, so test for it
        /// before using the id as a key.
        /// </summary>
        public static string deviceUniqueIdentifier => API_get_deviceUniqueIdentifier?.Invoke() ?? "";
        public static string GetDeviceUniqueIdentifier() => API_GetDeviceUniqueIdentifier?.Invoke() ?? "";
        public static string GetRuntimeDeviceUniqueIdentifier() => API_GetRuntimeDeviceUniqueIdentifier?.Invoke() ?? "";
    }
}
