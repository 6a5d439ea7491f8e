using System;
using Engine;
using Launcher;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>The distribution channels as this layer knows them: what takes more than a place for values is added here.</summary>
public class DistChannelSDKConst : DistChannelSDKAPI
{
    public class WeChat : WeChatAPI;
    public class WeChat_Velka : WeChat_Velka_API;
    public class ByteDance : ByteDanceAPI;
    public class Quick : QuickAPI;
    public class QuickGame : QuickGameAPI;
    public class Tovar : TovarAPI;
    public class KuaiShou : KuaiShouAPI;
    public class Velka_MPSDK : Velka_MPSDK_API;
    public class Velka_WeChat : Velka_WeChat_API;
    public class Velka_ByteDance : Velka_ByteDance_API;
    public class Velka_KuaiShou : Velka_KuaiShou_API;
    public class Huawei_QuickApp : Huawei_QuickApp_API;

    public class ZarvoSDK : ZarvoSDK_API
    {
        public static new void Quit() => BehaviourEntry.Quit();
    }

    public class WeChat_Ulvo : WeChat_Ulvo_API
    {
        const float WatchInterval = 60;

        /// <param name="sessionLostCallback">Called when the session was lost, by builds whose SDK tells it.</param>
        public static new void SaveLoginResult(ref LoginResult result, Action? sessionLostCallback)
        {
            LoginResult.current = result;
            WeChatAPI.SetUnionID(result.unionId);
            WeChatAPI.SetSessionKey(result.sessionKey);
            if (EngineAPIWrapper.Application.isWXMiniProgramRuntime) WatchSession();
            ULogFile.Shared.instance.GLog(LogName, "SaveLoginResult -> '{0}'", LoginResult.current);
        }

        /// <summary>Starts to watch the session, once for all logins.</summary>
        static void WatchSession()
        {
            const string Name = nameof(WeChat_Ulvo) + "." + nameof(WatchSession);
            GameObject shared = WeChatAPI.sharedGameObject;
            if (Array.Exists(shared.GetComponents<BehaviourCallback_RepeatingInvoker>(), static watch => watch.description == Name)) return;
            var watch = shared.AddComponent<BehaviourCallback_RepeatingInvoker>();
            (watch.description, watch.time, watch.repeatRate) = (Name, 0, WatchInterval);
            watch.StartInvoke();
        }
    }
}
