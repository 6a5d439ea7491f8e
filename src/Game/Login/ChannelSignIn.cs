using System;
using System.Globalization;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Morvek.Services.Authentication;
using ILoginWindow = Game.UI.ILoginWindow;
using UIElement = Game.UI.ILoginWindow.UIElement;

namespace PlumeGame.Login;

/// <summary>
/// Asks the provider of the channel that is in use. Where a way in has no channel (a developer's account), the answers are made up here.
/// </summary>
static class ChannelSignIn
{
    const float SimulatedDelay = 1;
    const string Key_Mode = "_CHANNEL_SDK_LOGINMODE", Key_Account = "_CHANNEL_SDK_ACCOUNT", Key_Time = "_CHANNEL_SDK_LOGINTIME";
    const int SimulatedLoginMS = 300000;

    /// <summary>The login that waits for a channel's answer. A channel that has still to answer an earlier one takes no second question.</summary>
    static (SignInProvider? Provider, Action<int, string>? Callback) s_waiting;

    static SignInProvider? Current => Providers.Find(AuthenticationHelperAPI.current);

    /// <summary>Null when the mode is not the one that is in use.</summary>
    static SignInProvider? Find(LoginMode? mode) => mode == LoginFlowBase.GetLoginModeFromAuthenticationType(AuthenticationHelperAPI.current) ? Current : null;

    internal static bool IsReady(LoginMode? mode) => Find(mode)?.IsReady() ?? true;
    /// <summary>Ready, or failed until the next login.</summary>
    internal static bool IsDecided(LoginMode? mode) => IsReady(mode) || HasFailed(mode);
    internal static bool HasFailed(LoginMode? mode) => Find(mode)?.Status == ProviderStatus.Error;
    internal static void Init() => Current?.Init();
    internal static void ResetCredentials() => Current?.ResetCredentials();

    /// <summary>Answers true at once: no channel has anything to stop.</summary>
    internal static void Stop(Action<bool> callback) => Providers.AsyncReturn(callback, true);

    internal static void IsLoggedIn(Action<bool> callback, LoginMode? mode)
    {
        if (Find(mode) is { } provider) provider.CheckIsAuthorized(callback);
        else Simulate(() => callback(IsSimulatedLoggedIn()));
    }

    internal static void LogOut(Action<bool> callback, LoginMode? mode)
    {
        Find(mode)?.SignOut();
        DistChannelSDKAPI.ClearOpenID();
        if (mode != LoginMode.Default || !AuthenticationHelperAPI.IsCurrent(AuthenticationType.Local)) Providers.AsyncReturn(callback, true);
        else Simulate(() =>
        {
            SimulatedLogOut();
            callback(true);
        });
    }

    /// <summary>Answers account, token and authorisation code.</summary>
    /// <param name="count">How often the login has asked before.</param>
    internal static void RequestUser(Action<string, string, string> callback, LoginMode? mode, int count)
    {
        if (Find(mode) is { } provider)
        {
            provider.RequestUserIdWithAccessToken(callback);
            return;
        }
        if (count == 0) LoginScreen.ShowAccountField(true);
        Providers.AsyncReturn(callback, "", "", "");
    }

    /// <summary>Answers a code, below 0 for a failure, and the token.</summary>
    internal static void LogIn(Action<int, string> callback, LoginMode? mode)
    {
        if (Find(mode) is not { } provider)
        {
            Simulate(() => LetPlayerType(callback, mode));
            return;
        }
        s_waiting = (provider, callback);
        provider.SignIn((code, token) =>
        {
            if (s_waiting.Provider == provider) s_waiting.Callback?.Invoke((int)code, token);
        });
    }

    /// <summary>Answers after a delay, as a real channel does.</summary>
    static void Simulate(Action answer) => DeferredActionQueue.DelayAction(answer, SimulatedDelay);

    static void LetPlayerType(Action<int, string> callback, LoginMode? mode)
    {
        LoginStateBase.Get()?.flow?.HideWaitingUI(0);
        ILoginWindow? window = LoginScreen.Open();
        const UIElement Typing = UIElement.AccountInputField | UIElement.StartButton;
        if (mode == LoginMode.Default) window?.SetUIElements(Typing, Typing);
        else window?.SetUIElements(UIElement.None, UIElement.AccountInputField);
        callback(window == null ? -1 : 0, "");
    }

    static bool IsSimulatedLoggedIn() =>
        LocalPrefs.GetString(Key_Mode).Equals(nameof(LoginMode.Default), StringComparison.OrdinalIgnoreCase)
        && long.TryParse(LocalPrefs.GetString(Key_Time), NumberStyles.Integer, CultureInfo.InvariantCulture, out long time)
        && DateTimeOffset.UtcNow.ToUnixTimeMilliseconds() - time < SimulatedLoginMS;

    static void SimulatedLogOut()
    {
        bool isAny = false;
        foreach (string key in (ReadOnlySpan<string>)[Key_Mode, Key_Account, Key_Time])
        {
            if (!LocalPrefs.HasKey(key)) continue;
            LocalPrefs.DeleteKey(key);
            isAny = true;
        }
        if (isAny) LocalPrefs.Save();
    }
}
