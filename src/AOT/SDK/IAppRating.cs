using System;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>Asks the player to rate the game.</summary>
public class IAppRating
{
    public static Func<Action<bool>?, bool>? API_LaunchReviewFlow;

    static IAppRating() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Utils.RflxStaticCall(Utils.FindTypeInAssembly("Morvek.SDK.AppRating", EngineUtils.Assembly_Host), nameof(ExportAPIs));

    public static class Static
    {
        /// <summary>False when another request is under way.</summary>
        public static bool LaunchReviewFlow(Action<bool>? callback) => API_LaunchReviewFlow?.Invoke(callback) ?? false;
    }
}
