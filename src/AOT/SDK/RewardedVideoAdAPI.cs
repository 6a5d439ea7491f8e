/*
 * Forwards requests for rewarded videos to slots that are bound on first use. With an empty Play
 * slot the callback is not called, so a reward that hangs on it is not given.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Videos that the player watches for a reward.</summary>
public class RewardedVideoAdAPI
{
    public static Action<AdvType, Action?, int>? API_Play;
    public static Func<bool>? API_IsEnabled, API_IsReady;

    static RewardedVideoAdAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(RewardedVideoAdAPI), "Morvek.SDK.RewardedVideoAd", AssemblyID.Assembly_Host);

    public static void Play(AdvType type, Action? callback, int id) => API_Play?.Invoke(type, callback, id);
    public static bool IsEnabled() => API_IsEnabled?.Invoke() ?? false;
    public static bool IsReady() => API_IsReady?.Invoke() ?? false;
}
