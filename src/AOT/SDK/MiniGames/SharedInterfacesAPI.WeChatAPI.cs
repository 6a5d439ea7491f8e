/*
 * Puts the WeChat services and the records that they use into one nested class, so the game can
 * call them without naming the implementing type in code. A call goes from a public method to its
 * delegate slot, and from there to whatever code filled the slot. The static constructor starts
 * the binding on the first use of a static member; merely creating a record or naming an enum does
 * not start it, as those are types of their own. Answers come back as a return value, through a
 * callback argument, or through the callbacks stored in an option record.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.SDK;

partial class SharedInterfacesAPI
{
    /// <summary>Services of the WeChat app for the mini-games in it. Elsewhere each answers false or nothing, and calls nobody.</summary>
    public class WeChatAPI
    {
        /// <summary>
        /// A slot and its method must agree in parameters and result; a change to one needs the
        /// same change in the other and in the code that fills the slot.
        /// </summary>
        public static Func<CreateGameClubButtonParam, Action?, bool>? API_ShowGameClubButton;
        public static Func<bool>? API_HideGameClubButton;
        public static Action<GetGameClubDataOption>? API_GetGameClubData;
        public static Action<string[], Action<Dictionary<string, string>>?>? API_RequestSubscribeMessage;
        /// <summary>
        /// Separate from the slot of the same name in the enclosing class. Inside this class the
        /// bare name means this one, so filling the outer slot has no effect on the clipboard
        /// methods here.
        /// </summary>
        public static Func<string?, Action<bool, string>?, bool>? API_SetClipboardData;
        public static Func<Action<bool, string>?, bool>? API_GetClipboardData;
        public static Action<ShareAppMessageOption>? API_ShareAppMessage;
        /// <summary>
        /// Three delegates are nested here: the slot takes a handler, the handler takes a reply
        /// function, and the reply function takes the record to share. A handler may thus build its
        /// answer first and call the reply with it when it is ready.
        /// </summary>
        public static Action<ShareAppMessageParam, Action<Action<ShareAppMessageParam>>?>? API_OnShareAppMessage;
        public static Action<Action<OnShowListenerResult>?>? API_OnShow;
        public static Func<LaunchOptionsGame?>? API_GetLaunchOptionsSync;
        public static Func<EnterOptionsGame?>? API_GetEnterOptionsSync;
        public static Func<CreateGameClubButtonParam, GameClubButton?>? API_CreateGameClubButton;
        public static Func<WindowInfo?>? API_GetWindowInfo;

        /// <summary>
        /// An exception that escaped a static constructor would make every later use of the class
        /// throw TypeInitializationException, so the binding is started through Utils.PCall and not
        /// called directly.
        /// </summary>
        static WeChatAPI() => Utils.PCall(ExportAPIs);

        /// <summary>
        /// Bind is a private method of the enclosing class, so calling it first runs that class's
        /// static constructor if it has not run yet. When ExportAPIs is itself the first use of
        /// this class, the binding is asked for twice: once by the static constructor, then by the
        /// call.
        /// </summary>
        public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+WeChat");

        /// <summary>
        /// The slot is read once by ?. and then invoked, so setting it to null in between cannot
        /// cause a null reference here.
        /// </summary>
        public static bool ShowGameClubButton(CreateGameClubButtonParam setting, Action? onClick) => API_ShowGameClubButton?.Invoke(setting, onClick) ?? false;
        public static bool HideGameClubButton() => API_HideGameClubButton?.Invoke() ?? false;
        /// <summary>
        /// With an empty slot none of success, fail and complete is called, and no result tells the
        /// caller so; do not let the game wait on them without another way out.
        /// </summary>
        public static void GetGameClubData(GetGameClubDataOption callback) => API_GetGameClubData?.Invoke(callback);
        public static void RequestSubscribeMessage(string[] tmplIds, Action<Dictionary<string, string>>? callback) =>
            API_RequestSubscribeMessage?.Invoke(tmplIds, callback);
        public static bool SetClipboardData(string? data, Action<bool, string>? callback) => API_SetClipboardData?.Invoke(data, callback) ?? false;
        /// <summary>
        /// False with an empty slot also means that the callback will not run, so the caller must
        /// handle that case itself.
        /// </summary>
        public static bool GetClipboardData(Action<bool, string>? callback) => API_GetClipboardData?.Invoke(callback) ?? false;
        public static void ShareAppMessage(ShareAppMessageOption options) => API_ShareAppMessage?.Invoke(options);

        /// <param name="action">Asked when the player shares: it gives what is shared to the function that it gets.</param>
        public static void OnShareAppMessage(ShareAppMessageParam defaultParam, Action<Action<ShareAppMessageParam>>? action) =>
            API_OnShareAppMessage?.Invoke(defaultParam, action);
        /// <summary>
        /// Only hands the listener on; a null listener reaches the slot as it is, and nothing here
        /// keeps it or offers a way to remove it.
        /// </summary>
        public static void OnShow(Action<OnShowListenerResult>? result) => API_OnShow?.Invoke(result);
        /// <summary>
        /// Null stands for an empty slot as well as for an implementation with nothing to give, and
        /// the query inside a record that is returned may be null too.
        /// </summary>
        public static LaunchOptionsGame? GetLaunchOptionsSync() => API_GetLaunchOptionsSync?.Invoke();
        public static EnterOptionsGame? GetEnterOptionsSync() => API_GetEnterOptionsSync?.Invoke();
        public static GameClubButton? CreateGameClubButton(CreateGameClubButtonParam param) => API_CreateGameClubButton?.Invoke(param);
        public static WindowInfo? GetWindowInfo() => API_GetWindowInfo?.Invoke();

        // The fields of the records have the names that the platform gives them.

        public enum GameClubButtonTextAlign { left, center, right }
        /// <summary>
        /// The first name is zero, so a parameter record with no type set asks for a text button,
        /// even if only image was filled.
        /// </summary>
        public enum GameClubButtonType { text, image }
        public enum GameClubButtonIcon { green, white, dark, light }

        /// <summary>A button of the app over the game, which leads to the game's club.</summary>
        public abstract class GameClubButton
        {
            public object? _WXGameClubButton;

            public abstract void Show();
            public abstract void Hide();
            public abstract void Destroy();
            public abstract void OffTap();
            public abstract void OnTap(Action action);
        }

        public class GameClubButtonStyle
        {
            public int left, top, width, height;
            public string? backgroundColor, borderColor;
            public int borderWidth, borderRadius;
            public string? color;
            public GameClubButtonTextAlign textAlign;
            public int fontSize, lineHeight;
        }

        public class CreateGameClubButtonParam
        {
            public GameClubButtonType type;
            public string? text, image;
            public GameClubButtonStyle? style;
            public string? styleRaw;
            public GameClubButtonIcon icon;
            public bool? hasRedDot;
            public string? openlink;
        }

        public class GetGameClubDataOption
        {
            public (double, string)[]? dataTypeList;
            public Action<GeneralCallbackResult>? complete, fail;
            public Action<GetGameClubDataSuccessCallbackResult>? success;
        }

        public class GetGameClubDataSuccessCallbackResult
        {
            public string? cloudID, encryptedData, iv, signature, errMsg;
        }

        public class GeneralCallbackResult
        {
            public string? errMsg;
        }

        public class ShareAppMessageOption
        {
            public string? imageUrl, imageUrlId, path, query, title;
            public bool? toCurrentGroup;
        }

        public class ShareAppMessageParam
        {
            public string? title, imageUrl, query, imageUrlId;
            public bool toCurrentGroup;
            public string? path;
        }

        /// <summary>
        /// Has no gameLiveInfo, unlike EnterOptionsGameReferrerInfo, so code that needs the live
        /// data must read it from the launch or enter options and not from the OnShow result.
        /// </summary>
        public class ResultReferrerInfo
        {
            public string? appId;
            public Dictionary<string, string>? extraData;
        }

        public class OnShowListenerResult
        {
            public Dictionary<string, string>? query;
            public ResultReferrerInfo? referrerInfo;
            public double scene;
            public double? chatType;
            public string? shareTicket;
        }

        public class GameLiveInfo
        {
            public string? streamerOpenId, feedId;
        }

        public class EnterOptionsGameReferrerInfo
        {
            public string? appId;
            public Dictionary<string, string>? extraData;
            public GameLiveInfo? gameLiveInfo;
        }

        public class EnterOptionsGame
        {
            public string? apiCategory;
            public Dictionary<string, string>? query;
            public EnterOptionsGameReferrerInfo? referrerInfo;
            public double scene;
            public double? chatType;
            public string? shareTicket;
        }

        public class LaunchOptionsGame
        {
            public Dictionary<string, string>? query;
            public EnterOptionsGameReferrerInfo? referrerInfo;
            public double scene;
            public double? chatType;
            public string? shareTicket;
        }

        public class SafeArea
        {
            public double bottom, height, left, right, top, width;
        }

        public class WindowInfo
        {
            public double pixelRatio;
            /// <summary>
            /// May be null even when the sizes are filled, so test it before reading an edge; the
            /// sizes themselves read 0 when unset.
            /// </summary>
            public SafeArea? safeArea;
            public double screenHeight, screenTop, screenWidth, statusBarHeight, windowHeight, windowWidth;
        }
    }
}
