using System;
using Engine;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.Assembly_Host.Morvek_Core;

/// <summary>Brings the asset system up, and its shaders.</summary>
public static class AssetSystemSetup
{
    public static Func<bool>? API_get_isReady;
    public static Action? API_Execute;
    /// <summary>Ends the process, to try out crash reports.</summary>
    public static Action<CrashKind, string>? API_CrashMe;
    public static Func<bool>? API_Ensure;
    public static Action? API_FullReload, API_LoadAllShaders, API_WarmupAllShaders;

    static AssetSystemSetup() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        exports.AskFor(typeof(AssetSystemSetup), "Morvek.Core.AssetSystemSetup", AssemblyID.Assembly_Host);
        exports.Take(ref API_get_isReady);
        exports.Take(ref API_Execute);
        exports.Take(ref API_CrashMe);
        exports.Take(ref API_Ensure);
        exports.Take(ref API_FullReload);
        exports.Take(ref API_LoadAllShaders);
        exports.Take(ref API_WarmupAllShaders);
    }

    public static void Execute() => API_Execute?.Invoke();
    public static bool Ensure() => API_Ensure?.Invoke() ?? false;
    public static void FullReload() => API_FullReload?.Invoke();
    public static void LoadAllShaders() => API_LoadAllShaders?.Invoke();
    public static void WarmupAllShaders() => API_WarmupAllShaders?.Invoke();
}
