using System;
using Morvek.Base;
using Morvek.Core;
using Network;
using Network.Messages.PlumeGame.Bridge;
using PlumeGame;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;
using VideoEvent = Morvek.SDK.SDK_APIBridgeBase.RewardVideoEvent;

namespace Morvek.SDK;

/// <summary>
/// Shows a video and gives the player what was promised for it, once its network says so. The game server hears of each step. Main thread.
/// </summary>
public class RewardedVideoAd : RewardedVideoAdAPI
{
    const string LastRequestAdVideoTime = "__LAST_REQUEST_ADVIDEO_TIME__";
    const int NoVideoTips = 1000200, FailedTips = 1010131;
    /// <summary>Seconds between two requests that count as one impatient one, and those that a first request waits for a video.</summary>
    const int Patience = 4;
    const float WaitForVideo = 5, WaitingSign = 0.5f;

    sealed record Request(AdvType type, Action? callback, int id)
    {
        internal bool IsOver;
    }

    /// <summary>Hears of the present video.</summary>
    static Action<VideoEvent>? s_listener;
    /// <summary>What the server has still to hear: after the callback, but before all that the callback has brought about.</summary>
    static VideoEvent.Type? s_untold;
    /// <summary>Ends the pause of the game. The next video may have been asked for before this one is closed.</summary>
    static (int Token, bool ResumesBattle) s_pause;

    public static new void ExportAPIs()
    {
        API_Play = Play;
        API_IsEnabled = SDK_APIBridge.IsRewardVideoEnabled;
        API_IsReady = SDK_APIBridge.IsRewardVideoReady;
    }

    public static new void Play(AdvType type, Action? callback, int id)
    {
        ULogFile.Shared.instance.Log("RewardedVideoAd.Play( type: {0}, id: {1} )", type, id);
        if (IsLeftToApp(callback)) return;
        int now = Now;
        RuntimePrefs.TryGetValue(LastRequestAdVideoTime, out int last);
        bool isFirst = now - last > Patience;
        RuntimePrefs.Set(LastRequestAdVideoTime, now);
        int token = StartWaiting(0);
        try
        {
            if (SDK_APIBridge.IsRewardVideoReady())
            {
                isFirst = false;
                Show(type, callback, id);
            }
            else
            {
                SDK_APIBridge.LoadRewardVideo();
                if (!isFirst) ShowTips(NoVideoTips, false);
            }
        }
        finally
        {
            if (token > 0 && isFirst) WaitForVideoOf(new Request(type, callback, id), token);
            else if (token > 0) StopWaitingLater(token, WaitingSign);
        }
    }

    static void WaitForVideoOf(Request request, int token)
    {
        DeferredActionQueue.PostTask(
            ShowWhenReady, request, WaitForVideo, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);
        DeferredActionQueue.DelayAction(() =>
        {
            StopWaiting(token);
            if (!request.IsOver) ShowTips(NoVideoTips, false);
            request.IsOver = true;
        }, WaitForVideo + WaitingSign, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);
    }

    /// <summary>Hears of the next video; the callback of the one before does not any more.</summary>
    public static void RegisterVideoCallBack(Action? callback)
    {
        SDK_APIBridgeBase.onRewardVideoEvent -= s_listener;
        SDK_APIBridgeBase.onRewardVideoEvent += s_listener = played =>
        {
            TellStatus();
            s_untold = played.type;
            bool isIOS = EngineUtils.buildPlatformGroup == BuildPlatformGroup.iOS, isCounted = SDK_APIBridge.hasTradplus || SDK_ApplovinMAX.actived;
            switch (played.type)
            {
                case VideoEvent.Type.RewardVideoImpression:
                    // There the game's sound goes on under the video.
                    if (isIOS) s_pause = PauseApp();
                    if (isCounted) Utils.PCall(RewardVideo_OnStart);
                    break;
                case VideoEvent.Type.RewardVideoShowFailed:
                    ShowTips(FailedTips, false);
                    break;
                case VideoEvent.Type.RewardVideoClosed:
                    RuntimePrefs.Set(LastRequestAdVideoTime, Now);
                    if (isIOS) ResumeApp(ref s_pause.Token, s_pause.ResumesBattle);
                    if (isCounted) Utils.PCall(RewardVideo_OnEnd);
                    break;
                case VideoEvent.Type.RewardVideoReward:
                    Utils.PCall(callback);
                    Utils.PCall(OfferMore);
                    break;
            }
            TellStatus();
        };
    }

    static void TellStatus()
    {
        if (s_untold is not { } status) return;
        s_untold = null;
        ULogFile.Shared.instance.Log("RewardVideoEvent: {0}", status);
        U2G_AdStatue.sharedInstance.m_statue = (sbyte)status;
        Send(U2G_AdStatue.sharedInstance);
    }

    // Around a video, also for one that the game shows by itself: analytics, the game's pause, and what the player sees meanwhile.

    public static void RewardVideo_OnStart() => SDK_APIBridgeBase.IThinkingDataSDK.sharedInstance?.ad_event(1);
    public static void RewardVideo_OnEnd() => SDK_APIBridgeBase.IThinkingDataSDK.sharedInstance?.ad_event(2);
    public static (int token, bool paused) PauseApp() => CommonUtilsAPI.PauseApp();
    public static bool ResumeApp(ref int token, bool resumeBattle) => CommonUtilsAPI.ResumeApp(ref token, resumeBattle);
    public static void ShowTips(string desc) => CommonUtilsAPI.ShowTips(desc);
    public static void ShowTips(int textId, bool isLog) => CommonUtilsAPI.ShowTips(textId, isLog);
    public static void ShowTips<T>(int textId, T val, bool isLog) => CommonUtilsAPI.ShowTips(textId, val, isLog);
    public static void ShowDebugTips(string desc) => CommonUtilsAPI.ShowDebugTips(desc);
    public static int StartWaiting(float timeout) => CommonUtilsAPI.StartWaiting(timeout);
    public static bool StopWaiting(int token) => CommonUtilsAPI.StopWaiting(token);

    /// <summary>Inside another app, that app shows the videos; without its runtime the player gets the reward for nothing.</summary>
    static bool IsLeftToApp(Action? callback)
    {
        bool? hasRuntime = EngineAPIWrapper.Application.isHWMiniProgram ? EngineAPIWrapper.Application.isHWMiniProgramRuntime
            : EngineAPIWrapper.Application.isBDMiniProgram ? EngineAPIWrapper.Application.isBDMiniProgramRuntime
            : EngineAPIWrapper.Application.isKSMiniProgram ? EngineAPIWrapper.Application.isKSMiniProgramRuntime
            : EngineAPIWrapper.Application.isWXMiniProgram ? EngineAPIWrapper.Application.isWXMiniProgramRuntime : null;
        if (hasRuntime == false) Utils.PCall(callback);
        return hasRuntime != null;
    }

    static void Show(AdvType type, Action? callback, int id)
    {
        RegisterVideoCallBack(callback);
        TellStatus();
        (U2G_AdBegin.sharedInstance.m_type, U2G_AdBegin.sharedInstance.m_id) = ((byte)type, id);
        Send(U2G_AdBegin.sharedInstance);
        SDK_APIBridge.ShowRewardVideo();
        if (!SDK_APIBridge.hasVideos) ShowTips(NoVideoTips, false);
    }

    /// <summary>True ends the waiting.</summary>
    static bool ShowWhenReady(Request request)
    {
        if (request.IsOver) return true;
        if (!SDK_APIBridge.IsRewardVideoReady()) return false;
        request.IsOver = true;
        int token = StartWaiting(0);
        try
        {
            RuntimePrefs.Set(LastRequestAdVideoTime, Now);
            Show(request.type, request.callback, request.id);
        }
        finally
        {
            StopWaitingLater(token, WaitingSign);
        }
        return true;
    }

    static void StopWaitingLater(int token, float seconds) =>
        DeferredActionQueue.DelayAction(
            static token => StopWaiting(token), token, seconds,
            DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);

    static void OfferMore()
    {
        if (IADPushManager.Static.sharedInstance is not { } offers) return;
        offers.ADPush("PlayAD");
        offers.Push();
    }

    static void Send(BaseMessage message) => Networker.sharedInstance?.SendMessage(message, resetAfterSent: true);

    static int Now => (int)(Utils.GetSystemTicksMS64() / 1000);
}
