/*
 * Gives the game static methods for the WeChat services without a compile-time link to the code
 * that carries them out. Each public method passes its arguments unchanged to the static delegate
 * slot of the same name with API_ before it. The first use of a static member runs the static
 * constructor, which hands ExportAPIs to Utils.PCall, and so the binding is tried before a slot is
 * read. The slots are shared by the whole process.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.SDK;

partial class SharedInterfacesAPI
{
    /// <summary>Services of the WeChat app for the mini-games in it. Elsewhere each answers false or nothing, and calls nobody.</summary>
    public partial class WeChatAPI
    {
        public static Func<CreateGameClubButtonParam, Action?, bool>? API_ShowGameClubButton;
        public static Func<bool>? API_HideGameClubButton;
        public static Action<GetGameClubDataOption>? API_GetGameClubData;
        public static Action<string[], Action<Dictionary<string, string>>?>? API_RequestSubscribeMessage;
        public static Func<string?, Action<bool, string>?, bool>? API_SetClipboardData;
        public static Func<Action<bool, string>?, bool>? API_GetClipboardData;
        public static Action<ShareAppMessageOption>? API_ShareAppMessage;
        /// <summary>
        /// The handler gets a function and must call it to answer, as in reply =&gt; reply(new
        /// ShareAppMessageParam { title = "Hi" }); returning from the handler gives no answer by
        /// itself.
        /// </summary>
        public static Action<ShareAppMessageParam, Action<Action<ShareAppMessageParam>>?>? API_OnShareAppMessage;
        public static Action<Action<OnShowListenerResult>?>? API_OnShow;
        public static Func<LaunchOptionsGame?>? API_GetLaunchOptionsSync;
        public static Func<EnterOptionsGame?>? API_GetEnterOptionsSync;
        public static Func<CreateGameClubButtonParam, GameClubButton?>? API_CreateGameClubButton;
        public static Func<WindowInfo?>? API_GetWindowInfo;

        /// <summary>
        /// Runs once, before the first read or write of a slot, so an outside assignment comes
        /// after this binding and is not overwritten by it.
        /// </summary>
        static WeChatAPI() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Bind("Morvek.SDK.SharedInterfaces+WeChat");

        /// <summary>
        /// With an empty slot the call yields a null bool?, which ?? turns into false; an
        /// implementation that answers false looks the same to the caller.
        /// </summary>
        public static bool ShowGameClubButton(CreateGameClubButtonParam setting, Action? onClick) => API_ShowGameClubButton?.Invoke(setting, onClick) ?? false;
        public static bool HideGameClubButton() => API_HideGameClubButton?.Invoke() ?? false;
        public static void GetGameClubData(GetGameClubDataOption callback) => API_GetGameClubData?.Invoke(callback);
        public static void RequestSubscribeMessage(string[] tmplIds, Action<Dictionary<string, string>>? callback) => API_RequestSubscribeMessage?.Invoke(tmplIds, callback);
        public static bool SetClipboardData(string? data, Action<bool, string>? callback) => API_SetClipboardData?.Invoke(data, callback) ?? false;
        public static bool GetClipboardData(Action<bool, string>? callback) => API_GetClipboardData?.Invoke(callback) ?? false;
        public static void ShareAppMessage(ShareAppMessageOption options) => API_ShareAppMessage?.Invoke(options);

        /// <param name="action">Asked when the player shares: it gives what is shared to the function that it gets.</param>
        public static void OnShareAppMessage(ShareAppMessageParam defaultParam, Action<Action<ShareAppMessageParam>>? action) => API_OnShareAppMessage?.Invoke(defaultParam, action);
        public static void OnShow(Action<OnShowListenerResult>? result) => API_OnShow?.Invoke(result);
        public static LaunchOptionsGame? GetLaunchOptionsSync() => API_GetLaunchOptionsSync?.Invoke();
        public static EnterOptionsGame? GetEnterOptionsSync() => API_GetEnterOptionsSync?.Invoke();
        /// <summary>
        /// The result is null when the slot is empty or the implementation returns null, so check
        /// it before calling Show or OnTap.
        /// </summary>
        public static GameClubButton? CreateGameClubButton(CreateGameClubButtonParam param) => API_CreateGameClubButton?.Invoke(param);
        public static WindowInfo? GetWindowInfo() => API_GetWindowInfo?.Invoke();
    }
}
