using System;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>The services of a Huawei quick app, whose runtime fills in what this build lacks: signing in, and loading and showing a video.</summary>
public static class Huawei_QuickApp
{
    /// <summary>Set by the app's runtime.</summary>
    public static bool rewardedVideoLoaded, canShowVideoAd;
    /// <summary>Asks the runtime to show the video as soon as it is loaded, and to call the callbacks below.</summary>
    public static bool showAfterVideoLoaded;
    public static Action<bool>? _closeCallBack;
    public static Action? _errorCallBack;

    public static void InitLogin(Action? success, Action? fail) { }
    public static void CreateRewardedVideoAd(Action? successCallBack, Action? errorCallBack) { }

    public static void ShowVideoAd(Action<bool>? closeCallBack, Action? errorCallBack)
    {
        if (!canShowVideoAd)
        {
            CreateRewardedVideoAd(
                () => (_closeCallBack, _errorCallBack, showAfterVideoLoaded) = (closeCallBack, errorCallBack, true), () => errorCallBack?.Invoke());
            return;
        }
        (_closeCallBack, _errorCallBack) = (closeCallBack, errorCallBack);
        showAfterVideoLoaded |= !rewardedVideoLoaded;
    }

    /// <summary>The runtime raises these when the app comes to the front and goes.</summary>
    public static class AppLifeCycle
    {
        public static BetterEvent onHide, onOffHide;
        public static BetterEvent<string> onShow, onOffShow;

        public static void SetUp() { }
        public static void OnShow(string param) => onShow.Invoke(param);
        public static void OnHide() => onHide.Invoke();
        public static void OffShow(string param) => onOffShow.Invoke(param);
        public static void OffHide() => onOffHide.Invoke();
    }
}
