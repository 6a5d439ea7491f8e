using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.SDK;

/// <summary>Asks the player to rate the game. The platform's own dialog belongs to builds for its stores.</summary>
public class AppRating : Behaviour
{
    const string StorePage = "https://play.google.com/store/apps/details?id=";

    static AppRating? _sharedInstance;
    static bool _flowLock;

    /// <summary>Dialogs that are open; a build that has one counts them.</summary>
    public int _isProcessing;

    public string? appstoreURL { get; set; }

    public static void ExportAPIs() => IAppRating.API_LaunchReviewFlow = LaunchReviewFlow;

    public static bool LaunchReviewFlow() => LaunchReviewFlow(null);

    /// <param name="callback">Hears false when another request is under way. Else it is not called, as there is no dialog here.</param>
    public static bool LaunchReviewFlow(Action<bool>? callback)
    {
        ULogFile.Shared.instance.Log("[AppRating] LaunchReviewFlow");
        if (_sharedInstance == null) new GameObject("[AppRating]").AddComponent<AppRating>();
        else if (_flowLock || _sharedInstance._isProcessing > 0)
        {
            Utils.PCall(callback, false);
            return false;
        }
        if (!UDebug.Ensure(_sharedInstance != null)) return false;
        _flowLock = true;
        DeferredActionQueue.PostAction(static () => _flowLock = false, 1, DeferredActionQueue.UpdateType.LateUpdate);
        return true;
    }

    /// <summary>Opens the game's page in the store.</summary>
    public static void DirectlyOpen() => EngineAPIWrapper.Application.OpenURL(StorePage + Uri.EscapeDataString(Application.identifier));

    void Awake()
    {
        if (_sharedInstance == null) _sharedInstance = this;
        DontDestroyOnLoad(gameObject);
    }

    void OnDestroy()
    {
        if (ReferenceEquals(_sharedInstance, this)) _sharedInstance = null;
    }
}
