/*
 * Forwards to Morvek.Core.SystemUI through delegate fields bound by name at the first use;
 * ShowWaitingUI gives a token that HideWaitingUI takes back.
 */
using System;
using Morvek.Base;

namespace Morvek.Core.AOT;

/// <summary>The system's waiting indicator and its tips for testers.</summary>
public class SystemUIBaseAPI
{
    public static Func<int>? API_ShowWaitingUI;
    public static Func<float, int>? API_ShowWaitingUI_withTime;
    public static Func_ByRef<int, bool>? API_HideWaitingUI;
    public static Action<string?>? API_ShowDebugTips;

    static SystemUIBaseAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(SystemUIBaseAPI), "Morvek.Core.SystemUI", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static int ShowWaitingUI() => API_ShowWaitingUI?.Invoke() ?? 0;
    public static int ShowWaitingUI(float waitTime) => API_ShowWaitingUI_withTime?.Invoke(waitTime) ?? 0;
    /// <summary>
    /// The token goes by ref, so the bound function can change it; unbound, it stays as it was and
    /// the answer is false.
    /// </summary>
    public static bool HideWaitingUI(ref int token) => API_HideWaitingUI?.Invoke(ref token) ?? false;
    public static void ShowDebugTips(string? text) => API_ShowDebugTips?.Invoke(text);
}
