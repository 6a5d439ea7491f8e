using System;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>Asks the player to rate the game.</summary>
public class IAppRating
{
    public static Func<Action<bool>?, bool>? API_LaunchReviewFlow;

    static IAppRating() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(IAppRating), "Morvek.SDK.AppRating", AssemblyID.Assembly_Host);

    public static class Static
    {
        /// <summary>False when another request is under way.</summary>
        public static bool LaunchReviewFlow(Action<bool>? callback) => API_LaunchReviewFlow?.Invoke(callback) ?? false;
    }
}
