using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.SDK;

/// <summary>Asks the player to rate the game. The platform's own dialog belongs to builds for its stores.</summary>
public class AppRating : Behaviour
{
    const string StorePage = "https://play.google.com/store/apps/details?id=";

    static AppRating? s_sharedInstance;
    static bool s_flowLock;

    /// <summary>Dialogs that are open; a build that has one counts them.</summary>
    public int _isProcessing;

    public string? appstoreURL { get; set; }

    public static void ExportAPIs() => IAppRating.API_LaunchReviewFlow = LaunchReviewFlow;

    public static bool LaunchReviewFlow() => LaunchReviewFlow(null);

    /// <param name="callback">
    /// Hears in the next frame whether the player was asked: never here, as there is no dialog. At once when another request is under way.
    /// </param>
    public static bool LaunchReviewFlow(Action<bool>? callback)
    {
        ULogFile.Shared.instance.Log("[AppRating] LaunchReviewFlow");
        if (s_sharedInstance == null) new GameObject("[AppRating]").AddComponent<AppRating>();
        else if (s_flowLock || s_sharedInstance._isProcessing > 0)
        {
            Utils.PCall(callback, false);
            return false;
        }
        if (!UDebug.Ensure(s_sharedInstance != null)) return false;
        s_flowLock = true;
        DeferredActionQueue.PostAction(() =>
        {
            s_flowLock = false;
            Utils.PCall(callback, false);
        }, 1, DeferredActionQueue.UpdateType.LateUpdate);
        return true;
    }

    /// <summary>Opens the game's page in the store.</summary>
    public static void DirectlyOpen() => EngineAPIWrapper.Application.OpenURL(StorePage + Uri.EscapeDataString(Application.identifier));

    void Awake()
    {
        if (s_sharedInstance == null) s_sharedInstance = this;
        DontDestroyOnLoad(gameObject);
    }

    void OnDestroy()
    {
        if (ReferenceEquals(s_sharedInstance, this)) s_sharedInstance = null;
    }
}
