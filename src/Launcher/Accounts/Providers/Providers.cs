/*
 * Creates the shared provider objects and gives them the helpers through which they answer. Find
 * looks a provider up by its authentication type; channels without a class of their own are plain
 * SignInProvider objects, which answer a sign-in with Fail. The AsyncReturn overloads hand
 * callbacks to DeferredActionQueue, and WaitUntilDone has the same queue watch a task.
 */
using System;
using System.Threading.Tasks;
using Morvek.Core;

namespace Morvek.Services.Authentication;

/// <summary>One for each channel through which a player can sign in.</summary>
public static class Providers
{
    /// <summary>
    /// KuaiShouProvider casts these to int and back, so the numbers matter as well as the names.
    /// </summary>
    public enum SignInResultCode { None = 0, OK = 1, Fail = -1 }

    public static readonly SignInProvider Facebook = new(AuthenticationType.Facebook, "@Facebook");
    public static readonly AppleProvider Apple = new();
    public static readonly GoogleProvider Google = new();
    public static readonly SignInProvider GooglePlay = new(AuthenticationType.GooglePlay);
    public static readonly SignInProvider AppleGameCenter = new(AuthenticationType.AppleGameCenter);
    public static readonly WeChatProvider WeChat = new();
    public static readonly WeChatUlvoProvider WeChat_Ulvo = new();
    public static readonly ZarvoLandProvider ZarvoLand = new();
    public static readonly ByteDanceProvider ByteDance = new();
    public static readonly QuickProvider Quick = new();
    public static readonly SignInProvider QuickGame = new(AuthenticationType.QuickGame, "@DistChannelSDK.QuickGame");
    public static readonly TovarProvider Tovar = new();
    public static readonly VelkaProvider Velka_WeChat = VelkaProvider.ForWeChat();
    public static readonly VelkaProvider Velka_ByteDance = VelkaProvider.ForByteDance();
    public static readonly VelkaProvider Velka_KuaiShou = VelkaProvider.ForKuaiShou();
    public static readonly HuaweiQuickAppProvider Huawei_QuickApp = new();
    public static readonly KuaiShouProvider KuaiShou = new();
    /// <summary>Google by way of another package; no login chooses it by itself.</summary>
    public static readonly SignInProvider Firebase_Google = new(AuthenticationType.Google, "@Firebase_Google");

    /// <summary>
    /// Static fields are set in the order in which they stand, so this array must stay below the
    /// providers: above them it would be filled with nulls. A new provider has to be added here
    /// too, or Find does not see it. Firebase_Google shares its type with Google and is left out,
    /// so Find(AuthenticationType.Google) gives Google.
    /// </summary>
    static readonly SignInProvider[] s_all =
    [
        Facebook, Apple, Google, GooglePlay, AppleGameCenter, WeChat, WeChat_Ulvo, ZarvoLand, ByteDance, Quick, QuickGame, Tovar,
        Velka_WeChat, Velka_ByteDance, Velka_KuaiShou, Huawei_QuickApp, KuaiShou,
    ];

    /// <summary>Null for a sign-in without a channel.</summary>
    public static SignInProvider? Find(AuthenticationType type) => Array.Find(s_all, provider => provider.Authentication == type);

    /// <summary>The answer comes in the next late update, never inside the call.</summary>
    public static void AsyncReturn<T>(Action<T>? callback, T arg, int waitFrame = 0)
    {
        // A null callback queues nothing, so callers may pass on what they got without a check.
        if (callback != null) DeferredActionQueue.PostAction(callback, arg, waitFrame);
    }

    public static void AsyncReturn<T1, T2>(Action<T1, T2>? callback, T1 arg1, T2 arg2, int waitFrame = 0)
    {
        if (callback != null) DeferredActionQueue.PostAction(callback, arg1, arg2, waitFrame);
    }

    public static void AsyncReturn<T1, T2, T3>(Action<T1, T2, T3>? callback, T1 arg1, T2 arg2, T3 arg3, int waitFrame = 0)
    {
        if (callback != null) DeferredActionQueue.PostAction(callback, arg1, arg2, arg3, waitFrame);
    }

    /// <summary>Neither is called when the time is up first.</summary>
    public static void WaitUntilDone(Task? task, Action? onSuccess, Action? onError, float timeoutInSec)
    {
        if (task == null) return;
        DeferredActionQueue.PostTask(
            () =>
            {
                // A task that failed or was cancelled counts as completed too, and goes to
                // onError. False keeps the wait going, and true ends it after one of the two was
                // called.
                if (!task.IsCompleted) return false;
                (task.IsCompletedSuccessfully ? onSuccess : onError)?.Invoke();
                return true;
            },
            timeoutInSec);
    }
}
