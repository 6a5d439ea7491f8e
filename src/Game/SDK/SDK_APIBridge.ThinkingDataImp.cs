using Morvek.Base;
using PlumeGame;

namespace Morvek.SDK;

partial class SDK_APIBridge
{
    /// <summary>No build here carries the analytics service: nothing is told to anybody. One that does switches <see cref="IsEnabled"/> on.</summary>
    public class ThinkingDataImp : IThinkingDataSDK
    {
        const string PropertyName_account_id = "#account_id";

        /// <summary>The service's own name of a property.</summary>
        public static string NameOf(ThinkingData_User.PropertyName property) =>
            property == ThinkingData_User.PropertyName.account_id ? PropertyName_account_id : property.ToString();

        public override void Setup()
        {
            if (IsEnabled()) Utils.PCall(Begin);
        }

        static void Begin()
        {
            ULogFile.Shared.instance.Log("[ThinkingData] Setup");
            string? appId = null, serverUrl = null;
            Engine.JsonNode settings = ApplicationStreamingAssetsLoader.Config.builtin;
            if (ApplicationStreamingAssetsLoader.Config.TryReadValue(settings, "sdk.tasdk.appId", ref appId, compat: true, pathSplitters: "./")
                & ApplicationStreamingAssetsLoader.Config.TryReadValue(settings, "sdk.tasdk.serverUrl", ref serverUrl, compat: true, pathSplitters: "./"))
                ULogFile.Shared.instance.Log("[ThinkingData] TDAnalytics.Init( appId: '{0}', serverUrl: '{1}' )", appId, serverUrl);
        }
    }
}
