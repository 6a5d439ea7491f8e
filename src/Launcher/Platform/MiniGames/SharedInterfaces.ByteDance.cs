using System;
using Morvek.Base;

namespace Morvek.SDK;

partial class SharedInterfaces
{
    /// <summary>Without the app each callback is told that the service is missing.</summary>
    public class ByteDance : ByteDanceAPI
    {
        public const int ErrorCode_NotImplemented = -100000;
        public const string ErrorMsg_NotImplemented = "Not Implemented";
        const int NotSupported = -2;
        const string LogName = "@DistChannelSDK.ByteDance";

        public static new void ExportAPIs()
        {
            API_SetClipboardData = static (_, callback) => Refuse(callback);
            API_GetClipboardData = Refuse;
            API_StartRecord = static (_, _, _, error, _) => Refuse(error);
            API_StopRecord = static (_, error, _, _) => Refuse(error);
            API_CheckFeedSubscribeStatus = static (_, _, failed, complete) => Refuse(complete, failed);
            API_RequestFeedSubscribe = static (_, _, _, failed, complete) => Refuse(complete, failed);
            API_ReportScene = static (_, _, failed, complete) => Refuse(complete, failed);
            API_FollowDouYinUserProfile = static (_, error, _) => Utils.PCall(error, NotSupported, "CODE_NOT_SUPPORT", LogName);
            API_CreateShortcut = static (callback, _) => Utils.PCall(callback, false, LogName);
            API_ShareVideo = static (_, failed, _) => Refuse(failed);
            API_ShareAppMessage = static (data, _, failed, _) =>
            {
                UDebug.Ensure(data != null, memberName: nameof(ShareAppMessage));
                Refuse(failed);
            };
            API_OpenCustomerServiceConversation = static (_, callback) => Utils.PCall(callback, false, LogName);
            API_OpenCustomerServiceConversationFromType = static (_, callback) => Utils.PCall(callback, false, LogName);
        }

        static bool Refuse(Action<int, string>? error)
        {
            Utils.PCall(error, ErrorCode_NotImplemented, ErrorMsg_NotImplemented, LogName);
            return false;
        }

        static bool Refuse(Action<bool, string>? callback)
        {
            Utils.PCall(callback, false, ErrorMsg_NotImplemented, LogName);
            return false;
        }

        static void Refuse(Action? complete, Action<int, string>? error)
        {
            Refuse(error);
            Utils.PCall(complete, LogName);
        }

        static bool Refuse(Action<string>? failed)
        {
            Utils.PCall(failed, ErrorMsg_NotImplemented, LogName);
            return false;
        }

        public class SideBar : SideBarAPI
        {
            public static new void ExportAPIs()
            {
                API_NavigateToScene = static (_, _, complete, error) => Refuse(complete, error);
                API_NavigateToSceneV2 = static (_, _, complete, error) => Refuse(complete, error);
                API_CheckScene = static (_, _, complete, error) => Refuse(complete, error);
                API_RequestPromotionActivity = static (_, _, complete, error) => Refuse(complete, error);
                API_ReceiveCoupon = static (_, _, complete, error) => Refuse(complete, error);
            }
        }

        public class Screen : ScreenAPI
        {
            public static new void ExportAPIs() { }
        }

        public class StarkRank : StarkRankAPI
        {
            public static new void ExportAPIs()
            {
                API_SetImRankData = static (_, _, _, _, callback) => Refuse(callback);
                API_GetImRankList = static (_, _, _, _, _, _, callback) => Refuse(callback);
            }
        }

        public class AppLifeCycle : AppLifeCycleAPI
        {
            public static new void ExportAPIs() { }
        }

        /// <summary>A picture or video between two parts of the game.</summary>
        public sealed class InterstitialAd(string id) : IDisposable
        {
            const string Group = LogName + ".InterstitialAd";

            public readonly string id = id;

            public void Load() { }
            public void Show() { }
            public void Dispose() { }
            public bool IsLoaded() => false;

            public void errCallback(int errCode, string errMsg) => ULogFile.Shared.instance.GLog(Group, "error: errCode = {0}, errMsg = {1}", errCode, errMsg);
            public void closeCallback() => ULogFile.Shared.instance.GLog(Group, "close");
            public void loadedCallback() => ULogFile.Shared.instance.GLog(Group, "loaded");
        }
    }
}
