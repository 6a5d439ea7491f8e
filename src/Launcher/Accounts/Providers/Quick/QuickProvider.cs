using System;
using Assets.Plugins.Launcher;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using quicksdk;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>Signs in through the channel that this build comes from, which also has a say in the end of the game.</summary>
public sealed partial class QuickProvider() : SignInProvider(AuthenticationType.Quick, DistChannelSDKAPI.QuickAPI.LogName)
{
    Listener? _listener;

    static QuickSDK SDK => QuickSDK.getInstance();

    public override void Init()
    {
        base.Init();
        if (Status != ProviderStatus.None) return;
        BehaviourEntry.onQuit += AgreeToQuit;
        var place = new GameObject("[QuickSDKListener]");
        place.transform.SetParent(Root.root, false);
        _listener = place.AddComponent<Listener>();
        _initTimeMS = Utils.GetSystemTicksMS();
        SDK.init();
        SDK.setListener(_listener);
        Application.wantsToQuit -= OnApplicationWantsToQuit;
        Application.wantsToQuit += OnApplicationWantsToQuit;
        Status = ProviderStatus.Initializing;
    }

    public override void CheckIsAuthorized(Action<bool>? callback) => Providers.AsyncReturn(
        callback, HasListener && !string.IsNullOrEmpty(_listener!.currentUser?.uid) && (ApplicationWorkingEnv.isEditor || SDK.userId().Length > 0));

    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback)
    {
        UserInfo? user = HasListener ? _listener!.currentUser : null;
        if (user != null) UDebug.Ensure(ApplicationWorkingEnv.isEditor || SDK.userId() == user.uid);
        Providers.AsyncReturn(callback, user?.uid ?? "", user?.token ?? "", "");
    }

    /// <summary>A second call before the answer to the first is dropped.</summary>
    public override void SignIn(Action<SignInResultCode, string>? callback)
    {
        if (!HasListener) return;
        if (!IsUsable(_listener!.currentUser)) ResetCredentials();
        _listener._SignIn(callback);
    }

    public override void SignOut()
    {
        UDebug.Ensure(HasListener);
        SDK.logout();
    }

    public override void ResetCredentials()
    {
        if (_listener != null) _listener.currentUser = null;
    }

    bool HasListener => UDebug.Ensure(_listener != null);

    /// <summary>The channel may have changed the user by itself.</summary>
    static bool IsUsable(UserInfo? user) => !string.IsNullOrEmpty(user?.uid) && (ApplicationWorkingEnv.isEditor || SDK.userId() == user.uid);
}
