/*
 * Forwards calls for ByteDance mini-game services, such as the clipboard, recording, sharing and
 * ranks, to delegates in static fields. The first use of an API class runs its static constructor,
 * which passes ExportAPIs to Utils.PCall; ExportAPIs hands Bind the type name that belongs to the
 * class. Without a delegate a call ends in false, an empty text, null or nothing, and no callback
 * runs. In the other direction, OnShow and OnHide of AppLifeCycleAPI raise events for the game.
 * ShareData and LaunchOption carry data, and Helper reads nested tables.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.SDK;

partial class SharedInterfacesAPI
{
    /// <summary>Services of the ByteDance apps for the mini-games in them. Elsewhere they say that there are none.</summary>
    public class ByteDanceAPI
    {
        /// <summary>
        /// A delegate type of its own shows the names of the five parameters, which a Func would
        /// not.
        /// </summary>
        public delegate bool StartRecordFunc(
            bool isRecordAudio, int maxRecordTimeSec, Action? startCallback, Action<int, string>? errorCallback, Action<string>? timeoutCallback);
        public delegate bool StopRecordFunc(Action<string>? completeCallback, Action<int, string>? errorCallback, List<Vector2Int>? clipRanges, bool autoMerge);

        /// <summary>
        /// Null until it is assigned, like the other API_ fields, so call the wrappers below, which
        /// allow for that.
        /// </summary>
        public static Func<string?, Action<bool, string>?, bool>? API_SetClipboardData;
        public static Func<Action<bool, string>?, bool>? API_GetClipboardData;
        /// <summary>
        /// Bears the name that C# gives to the getter of a property, as isShowLoadAdToast reads its
        /// value through it.
        /// </summary>
        public static Func<bool>? API_get_isShowLoadAdToast;
        public static StartRecordFunc? API_StartRecord;
        public static StopRecordFunc? API_StopRecord;
        public static Action<Action?, Action<int, string>?, bool>? API_FollowDouYinUserProfile;
        public static Action<Action<bool>?, bool>? API_CreateShortcut;
        public static Func<Action<Dictionary<string, object>>?, Action<string>?, Action?, bool>? API_ShareVideo;
        public static Action<ShareData?, Action<Dictionary<string, object>>?, Action<string>?, Action?>? API_ShareAppMessage;
        public static Action<string?, Action<bool>?>? API_OpenCustomerServiceConversation;
        /// <summary>
        /// Fields cannot be overloaded, so the form that takes a number needs a name of its own
        /// beside the one that takes a text.
        /// </summary>
        public static Action<int, Action<bool>?>? API_OpenCustomerServiceConversationFromType;
        public static Func<string?>? API_GetLaunchFrom, API_GetLocation, API_GetExtra;
        /// <summary>
        /// Both take the scene first, whatever the order of the parameters in their wrappers.
        /// </summary>
        public static Action<int, Action<bool>?, Action<int, string>?, Action?>? API_CheckFeedSubscribeStatus, API_ReportScene;
        public static Action<int, List<string>?, Action<bool>?, Action<int, string>?, Action?>? API_RequestFeedSubscribe;
        public static Func<LaunchOption?>? API_GetLaunchOptionsSync;

        /// <summary>
        /// Runs once, before the first use of a static member of this class, so callers need not
        /// bind anything themselves. An exception that left it would make later uses of the class
        /// throw as well.
        /// </summary>
        static ByteDanceAPI() => Utils.PCall(ExportAPIs);

        /// <summary>
        /// The plus sign is reflection's mark for a nested type, here ByteDance within
        /// SharedInterfaces. As the name is only a text, the compiler does not notice when it no
        /// longer fits.
        /// </summary>
        public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+ByteDance");

        /// <summary>
        /// Asked anew at each reading, and not kept.
        /// </summary>
        public static bool isShowLoadAdToast => API_get_isShowLoadAdToast?.Invoke() ?? false;

        /// <summary>
        /// False comes from the delegate or from the lack of one. In the second case the callback
        /// does not run, so a caller must not wait for it.
        /// </summary>
        public static bool SetClipboardData(string? data, Action<bool, string>? callback) => API_SetClipboardData?.Invoke(data, callback) ?? false;
        public static bool GetClipboardData(Action<bool, string>? callback) => API_GetClipboardData?.Invoke(callback) ?? false;

        /// <summary>Records the screen.</summary>
        public static bool StartRecord(
            bool isRecordAudio, int maxRecordTimeSec, Action? startCallback, Action<int, string>? errorCallback, Action<string>? timeoutCallback) =>
            API_StartRecord?.Invoke(isRecordAudio, maxRecordTimeSec, startCallback, errorCallback, timeoutCallback) ?? false;
        /// <summary>
        /// A null list of ranges goes on to the delegate as it is.
        /// </summary>
        public static bool StopRecord(Action<string>? completeCallback, Action<int, string>? errorCallback, List<Vector2Int>? clipRanges, bool autoMerge) =>
            API_StopRecord?.Invoke(completeCallback, errorCallback, clipRanges, autoMerge) ?? false;

        /// <summary>
        /// Has no result: without a delegate neither callback runs, and the caller gets no sign of
        /// it. The same holds for the other void methods that forward to a delegate.
        /// </summary>
        public static void FollowDouYinUserProfile(Action? followCallback, Action<int, string>? errCallback, bool showToastTipsIfFailed) =>
            API_FollowDouYinUserProfile?.Invoke(followCallback, errCallback, showToastTipsIfFailed);
        public static void CreateShortcut(Action<bool>? csCallback, bool showToastTipsIfFailed) =>
            API_CreateShortcut?.Invoke(csCallback, showToastTipsIfFailed);
        public static bool ShareVideo(Action<Dictionary<string, object>>? successCallback, Action<string>? failedCallback, Action? cancelledCallback) =>
            API_ShareVideo?.Invoke(successCallback, failedCallback, cancelledCallback) ?? false;
        public static void ShareAppMessage(
            ShareData? shareData, Action<Dictionary<string, object>>? successCallback, Action<string>? failedCallback, Action? cancelledCallback) =>
            API_ShareAppMessage?.Invoke(shareData, successCallback, failedCallback, cancelledCallback);
        public static void OpenCustomerServiceConversation(string? jsonDataString, Action<bool>? callback) =>
            API_OpenCustomerServiceConversation?.Invoke(jsonDataString, callback);
        /// <summary>
        /// The first argument decides between the two forms: a text or a bare null goes to the one
        /// above, a number comes here.
        /// </summary>
        public static void OpenCustomerServiceConversation(int type, Action<bool>? callback) =>
            API_OpenCustomerServiceConversationFromType?.Invoke(type, callback);

        public static void CheckFeedSubscribeStatus(int sceneId, Action<bool>? success, Action<int, string>? failed, Action? complete) =>
            API_CheckFeedSubscribeStatus?.Invoke(sceneId, success, failed, complete);
        public static void RequestFeedSubscribe(int sceneId, List<string>? contents, Action<bool>? success, Action<int, string>? failed, Action? complete) =>
            API_RequestFeedSubscribe?.Invoke(sceneId, contents, success, failed, complete);
        /// <summary>
        /// The scene stands last here but first in the delegate: ReportScene(ok, null, null, 7)
        /// invokes it with (7, ok, null, null).
        /// </summary>
        public static void ReportScene(Action<bool>? success, Action<int, string>? failed, Action? complete, int sceneId) =>
            API_ReportScene?.Invoke(sceneId, success, failed, complete);

        /// <summary>
        /// A null from the delegate becomes an empty text as well, so callers of this and the next
        /// two methods need no check for null.
        /// </summary>
        public static string GetLaunchFrom() => API_GetLaunchFrom?.Invoke() ?? "";
        public static string GetLocation() => API_GetLocation?.Invoke() ?? "";
        public static string GetExtra() => API_GetExtra?.Invoke() ?? "";
        /// <summary>
        /// Null without a delegate, and when the delegate gives null, so callers must check it,
        /// unlike the three texts above.
        /// </summary>
        public static LaunchOption? GetLaunchOptionsSync() => API_GetLaunchOptionsSync?.Invoke();

        /// <summary>The bar beside the game, which leads to other places of the app.</summary>
        public class SideBarAPI
        {
            public enum SceneEnum { SideBar }

            /// <summary>
            /// The callbacks come in the order success, complete, error, whereas the feed methods
            /// of the outer class take complete last.
            /// </summary>
            public static Action<SceneEnum, Action?, Action?, Action<int, string>?>? API_NavigateToScene;
            /// <summary>
            /// Both fields have the same type, so the compiler would not notice if their wrappers
            /// mixed them up.
            /// </summary>
            public static Action<string?, Action?, Action?, Action<int, string>?>? API_NavigateToSceneV2, API_ReceiveCoupon;
            public static Action<SceneEnum, Action<bool>?, Action?, Action<int, string>?>? API_CheckScene;
            public static Action<string?, Action<string>?, Action?, Action<int, string>?>? API_RequestPromotionActivity;

            /// <summary>
            /// A nested class is initialised by its own first use: the constructor of the outer
            /// class does not bind this one.
            /// </summary>
            static SideBarAPI() => Utils.PCall(ExportAPIs);

            public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+ByteDance+SideBar");

            public static void NavigateToScene(SceneEnum scene, Action? success, Action? complete, Action<int, string>? error) =>
                API_NavigateToScene?.Invoke(scene, success, complete, error);
            public static void NavigateToSceneV2(string? activityId, Action? success, Action? complete, Action<int, string>? error) =>
                API_NavigateToSceneV2?.Invoke(activityId, success, complete, error);
            /// <summary>
            /// success is given a bool, so its being called does not yet mean that the answer is
            /// yes.
            /// </summary>
            public static void CheckScene(SceneEnum scene, Action<bool>? success, Action? complete, Action<int, string>? error) =>
                API_CheckScene?.Invoke(scene, success, complete, error);
            public static void RequestPromotionActivity(string? activityId, Action<string>? success, Action? complete, Action<int, string>? error) =>
                API_RequestPromotionActivity?.Invoke(activityId, success, complete, error);
            public static void ReceiveCoupon(string? activityId, Action? success, Action? complete, Action<int, string>? error) =>
                API_ReceiveCoupon?.Invoke(activityId, success, complete, error);
        }

        public class ScreenAPI
        {
            public static Action? API_Setup;

            static ScreenAPI() => Utils.PCall(ExportAPIs);

            public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+ByteDance+Screen");

            /// <summary>
            /// Keeps no record of earlier calls: another one reaches the delegate again.
            /// </summary>
            public static void Setup() => API_Setup?.Invoke();
        }

        /// <summary>Lists of the player's friends by rank.</summary>
        public class StarkRankAPI
        {
            public enum DataType { Number, String }
            public enum RankType { week, month, all }

            public static Action<DataType, string?, int, string?, Action<bool, string>?>? API_SetImRankData;
            public static Action<RankType, DataType, string?, string?, string?, string?, Action<bool, string>?>? API_GetImRankList;

            static StarkRankAPI() => Utils.PCall(ExportAPIs);

            public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+ByteDance+StarkRank");

            /// <summary>
            /// The value is a text for DataType.Number too, so the caller turns a number into text
            /// first.
            /// </summary>
            public static void SetImRankData(DataType dataType, string? dataValue, int priority, string? zoneId, Action<bool, string>? callBack) =>
                API_SetImRankData?.Invoke(dataType, dataValue, priority, zoneId, callBack);
            /// <summary>
            /// Four texts stand side by side, and the compiler does not notice when two are
            /// swapped; named arguments help at the call.
            /// </summary>
            public static void GetImRankList(
                RankType rankType, DataType dataType, string? relationType, string? suffix, string? rankTitle, string? zoneId,
                Action<bool, string>? callBack) =>
                API_GetImRankList?.Invoke(rankType, dataType, relationType, suffix, rankTitle, zoneId, callBack);
        }

        /// <summary>The app raises these when the game comes to the front and goes.</summary>
        public class AppLifeCycleAPI
        {
            public static BetterEvent onHide;
            public static BetterEvent<Dictionary<string, object>> onShow;
            public static Action<Func<bool>?>? API_SetOnBeforeExitAppListener;
            public static Action? API_Setup;

            /// <summary>
            /// Once it has content it stays for the rest of the run, as nothing here clears or
            /// replaces it.
            /// </summary>
            static Dictionary<string, object>? s_onShow_firstReceived;

            static AppLifeCycleAPI() => Utils.PCall(ExportAPIs);

            public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+ByteDance+AppLifeCycle");

            /// <summary>What the app told first: how the player came here.</summary>
            public static Dictionary<string, object>? firstReceived => s_onShow_firstReceived;

            /// <summary>
            /// The table is stored before the event is raised, so a handler that reads
            /// firstReceived finds it filled even during the first call.
            /// </summary>
            public static void OnShow(Dictionary<string, object> param)
            {
                // The pattern fits null and an empty table alike, so an empty one gives way to the
                // next: after {}, {a: 1} and {b: 2} the table with a is kept. It is the same
                // object that the handlers get, not a copy.
                if (s_onShow_firstReceived is not { Count: > 0 }) s_onShow_firstReceived = param;
                onShow.Invoke(param);
            }

            public static void OnHide() => onHide.Invoke();
            /// <summary>
            /// A null listener is handed on like any other.
            /// </summary>
            public static void SetOnBeforeExitAppListener(Func<bool>? onBeforeExitApp) => API_SetOnBeforeExitAppListener?.Invoke(onBeforeExitApp);
            public static void Setup() => API_Setup?.Invoke();
        }

        public class ShareData
        {
            public string? channel, templateId, desc, title, imageUrl, query;
            /// <summary>An <see cref="Extra_Video"/> or an <see cref="Extra_Image"/>.</summary>
            public object? extra;

            /// <summary>Pairs without a name or a value are left out; nothing is escaped.</summary>
            public static string MakeQueryString(KeyValuePair<string?, string?> a, KeyValuePair<string?, string?> b) => MakeQueryString([a, b]);

            /// <summary>
            /// Gives neither a leading question mark nor a trailing &amp;, and an empty text when
            /// no pair is left. A null array throws.
            /// </summary>
            public static string MakeQueryString(KeyValuePair<string?, string?>[] kvPairs) =>
                string.Join('&', kvPairs
                    .Where(static pair => !string.IsNullOrEmpty(pair.Key) && !string.IsNullOrEmpty(pair.Value))
                    .Select(static pair => $"{pair.Key}={pair.Value}"));

            public class Extra_Video
            {
                public bool withVideoId;
                public string? videoPath;
                public string[]? videoTopics;
                public bool createChallenge;
                /// <summary>
                /// Empty from the start, while the other texts here are null until they are set.
                /// </summary>
                public string video_title = "";
                public string[]? hashtag_list;
                public string? videoTag, defaultBgm, cutTemplateId;
                public bool abortWhenCutTemplateUnavailable;
            }

            public class Extra_Image(string[] picturePath)
            {
                /// <summary>
                /// The initialiser takes the parameter of the same name, and the field then refers
                /// to the caller's own array.
                /// </summary>
                public string[] picturePath = picturePath;
                public string? contentTitle, contentDescription;
                public string[]? hashtag_list;
            }
        }

        public class LaunchOption
        {
            public string? Path;
            /// <summary>
            /// May be null, as may the other fields but IsSticky. Helper does not take it, since a
            /// table of texts is no Dictionary&lt;string, object&gt;.
            /// </summary>
            public Dictionary<string, string>? Query;
            public string? Scene, SubScene;
            public bool IsSticky;
            public string? ShareTicket, GroupId;
            public Dictionary<string, string>? Extra, RefererInfo;
        }

        /// <summary>Finds values in nested tables by paths such as "a.b".</summary>
        public static class Helper
        {
            public static object? TryGet(Dictionary<string, object>? dict, string? path)
            {
                object? found = null;
                // Empty names are dropped, so a..b is read like a.b, and a path without names
                // gives null.
                foreach (string name in (path ?? "").Split('.', StringSplitOptions.RemoveEmptyEntries))
                {
                    // The table is null when the value before was none, so a path that leads on
                    // through a number or a text ends here.
                    if (dict == null || !dict.TryGetValue(name, out found)) return null;
                    // Goes one level down. After the last name the result is not used, so the
                    // value found there may be of any type.
                    dict = found as Dictionary<string, object>;
                }
                return found;
            }

            /// <summary>A value of another type is converted, such as a number that was given as a text.</summary>
            public static bool TryGet<T>(Dictionary<string, object>? dict, string? path, out T? value, T? defaultValue)
            {
                // Set first, so that it holds the default on both ways that return false.
                value = defaultValue;
                // A value that is stored as null counts as missing.
                if (TryGet(dict, path) is not { } found) return false;
                try
                {
                    // A value that already has the type skips the conversion; the text 7 becomes
                    // the int 7. The invariant culture keeps the decimal point independent of the
                    // device.
                    value = found is T same ? same : (T)Convert.ChangeType(found, typeof(T), CultureInfo.InvariantCulture);
                    return true;
                }
                catch (Exception failure) when (failure is InvalidCastException or FormatException or OverflowException)
                {
                    // Comes here for abc as an int, which is a FormatException, or 300 as a byte,
                    // which is an OverflowException. Exceptions of other kinds go on to the
                    // caller.
                    ULogFile.Shared.instance.LogException(failure);
                    return false;
                }
            }

            public static bool Contains(Dictionary<string, object>? dict, string? path) => TryGet(dict, path) != null;
            /// <summary>
            /// Stricter than TryGet with the same type, as nothing is converted: for a stored text
            /// 7, Contains&lt;int&gt; is false.
            /// </summary>
            public static bool Contains<T>(Dictionary<string, object>? dict, string? path) => TryGet(dict, path) is T;
        }
    }
}
