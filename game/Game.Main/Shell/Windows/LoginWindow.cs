using System;
using Engine;
using Game.UI;
using Launcher;
using Morvek.Base;
using PlumeGame.Login;
using BitOperations = System.Numerics.BitOperations;
using UIElement = Game.UI.ILoginWindow.UIElement;

namespace PlumeGame;

/// <summary>The login screen: a server, a button, and what a running login wants to be seen.</summary>
sealed class LoginWindow : Dialog, ILoginWindow
{
    /// <summary>The parts that a login shows and hides, by their names.</summary>
    static readonly (UIElement Element, string Name)[] s_elements =
    [
        (UIElement.ServerList, "Plate"),
        (UIElement.AccountInputField, "Account"),
        (UIElement.LoginMode, "Modes"),
        (UIElement.StartButton, "Start"),
        (UIElement.GuestTips, "GuestTips"),
        (UIElement.GuestIDView, "GuestID"),
    ];

    /// <summary>The ways in that developers can choose from; players have the one of their build.</summary>
    static readonly LoginMode[] s_modes = [LoginMode.Quick, LoginMode.Guest, LoginMode.Default];

    static readonly Color s_chosen = new(0.36f, 0.58f, 0.36f, 0.95f), s_other = new(0.3f, 0.32f, 0.4f, 0.8f);
    static readonly Vector2 s_aroundNote = new(44, 22);

    const int LongestName = 20;
    /// <summary>After so many seconds without the game server's answer the player hears what takes so long.</summary>
    const float PatienceSeconds = 5;

    ServerPlate _servers = null!;
    LoginMode _mode = LoginMode.Quick;
    /// <summary>The player wants to start, and a list of servers is still to come.</summary>
    bool _isWaiting;
    /// <summary>Seconds since the login has turned to the game server.</summary>
    float _knocking;
    /// <summary>The note only says so, and gives way to what comes of it.</summary>
    bool _notesKnocking;

    public event Action? OnGuestIDViewClose;

    public int supportedLoginModeMask => LoginFlow.GetSupportedSignInAuthTypeMask() & (UDebug.enabled ? -1 : 1 << (int)LoginMode.Quick);

    static LoginFlowBase? Flow => LoginStateBase.Get()?.flow;
    static bool IsOffline => Application.internetReachability == NetworkReachability.NotReachable;

    void Awake()
    {
        InputField account = Find<InputField>("Account");
        (account.textComponent, account.characterLimit) = (Find<Text>("Account/Text"), LongestName);
        account.textComponent.supportRichText = false;
        account.onValueChanged.AddListener(typed => Find<Text>("Account/Wanted").enabled = typed.Length == 0);
        Find<Text>("Title").text = string.Join(' ', Application.productName.ToUpperInvariant().ToCharArray());
        Find<Text>("Account/Wanted").text = Words.Choose("Your name", "你的名字");
        _servers = new ServerPlate(transform.Find("Plate")!, transform.Find("Servers")!, transform.Find("Note")!);
        Find<Button>("Start").OnClickSet(Begin);
        Find<Button>("GuestID/Close").OnClickSet(CloseGuestID);
        account.onSubmit.AddListener(_ => Begin());
        for (int i = 0; i < s_modes.Length; i++)
        {
            LoginMode mode = s_modes[i];
            Find<Button>($"Modes/Mode{i}").OnClickSet(() => Choose(mode));
            Find<Text>($"Modes/Mode{i}/Label").text = mode.ToString();
        }
        Choose(LoginFlowBase.GetLoginMode().Length > 0 ? LoginFlowBase.GetLoginModeType() : LoginMode.Quick);
    }

    void OnEnable()
    {
        ResetUIElements();
        // It would hide the note.
        _servers.CloseList();
        Say(IsOffline ? Words.Choose($"There is no network. {Application.productName} needs one to begin.", "没有网络连接，无法进入游戏。") : "");
    }

    void Update()
    {
        _servers.Update();
        if (_isWaiting && LoginStateBase.Get() is LoginState { IsListing: false })
        {
            _isWaiting = false;
            Begin();
        }
        float before = _knocking;
        _knocking = Flow is { context: { failed: false, curAction: LoginActionId.ConnectToGS } } ? before + Time.unscaledDeltaTime : 0;
        if (before >= PatienceSeconds || _knocking < PatienceSeconds) return;
        Say(Words.Choose("The game server does not answer yet. Still trying...", "游戏服务器尚未响应，正在重试……"));
        _notesKnocking = true;
    }

    public override void Accept()
    {
        if (IsGuestIDOpen) CloseGuestID();
        else Begin();
    }

    public override void Dismiss()
    {
        if (IsGuestIDOpen) CloseGuestID();
        else _servers.CloseList();
    }

    bool IsGuestIDOpen => transform.Find("GuestID")!.gameObject.activeSelf;

    void CloseGuestID()
    {
        SetUIElements(UIElement.None, UIElement.GuestIDView);
        OnGuestIDViewClose?.Invoke();
    }

    /// <summary>There is a new list of them.</summary>
    internal void ShowServers() => _servers.Refresh();

    /// <summary>Starts the login; while one waits for a name, the typed one goes to it.</summary>
    internal void Begin()
    {
        if (LoginStateBase.Get() is not LoginState { flow: { } flow } state || IsOffline) return;
        string typed = Find<InputField>("Account").text.Trim();
        if (flow.isLogining)
        {
            if (flow.context!.mode == LoginMode.Default && typed.Length > 0) flow.context.loginAccountInfo.account = typed;
            return;
        }
        // Without its button a login is on its way to the game server, or the player into the game.
        if (!transform.Find("Start")!.gameObject.activeSelf) return;
        if (LoginFlowBase.ApplicationShouldBeUpdated)
        {
            // No login begins, so none would bring the button back.
            LoginFlowBase.DoApplicationNeedToUpdatePrompt();
            return;
        }
        state.RenewServers();
        if (state.IsListing)
        {
            _isWaiting = true;
            Say(Words.Choose("Looking for the servers...", "正在获取服务器列表…"));
            return;
        }
        Say("");
        _servers.CloseList();
        SetUIElements(UIElement.None, UIElement.StartButton | UIElement.LoginMode);
        state.Begin(_mode);
    }

    public bool ShowGuestID(string text)
    {
        Find<Text>("GuestID/Text").text = text;
        SetUIElements(UIElement.GuestIDView, UIElement.GuestIDView);
        return true;
    }

    public void ShowServerNote(string text) => Say(text);

    /// <summary>As at the beginning. After a login that failed, or that the player broke off, there is a word about it.</summary>
    public void ResetUIElements()
    {
        UIElement modes = BitOperations.PopCount((uint)supportedLoginModeMask) > 1 ? UIElement.LoginMode : UIElement.None;
        SetUIElements(UIElement.ServerList | UIElement.StartButton | modes, UIElement.All);
        if (_notesKnocking) Say("");
        if (Flow is not { context: { failed: true } login } || Find<Text>("Note/Text").text.Length > 0) return;
        Say(login.curAction == LoginActionId.ConnectToGS
            ? Words.Choose("The game server cannot be entered. Please try again soon.", "无法进入游戏服务器，请稍后再试。")
            : Words.Choose("Nobody has signed in yet. Tap the leaf to try again.", "还没有登录账号，请点击叶子重试。"));
    }

    public void SetUIElements(UIElement activeElements, UIElement mask)
    {
        foreach ((UIElement element, string name) in s_elements)
        {
            if ((mask & element) != 0) transform.Find(name)!.gameObject.SetActive((activeElements & element) != 0);
        }
        if ((mask & activeElements & UIElement.AccountInputField) != 0) Find<InputField>("Account").ActivateInputField();
    }

    public string GetIPPortFromUI(out string ip, out int port)
    {
        string text = _servers.Option;
        if (LoginFlowBase.ParseIPPortFromUIOptionText(text, out ip, out port)) return text;
        // Without a list of servers the player goes where the last login led. A list that offers none means that all are out of service.
        if (ServerListDataHelper.isReady) (ip, port) = ("", 0);
        else if (LoginFlowBase.GetLoginIPAddressFromPrefs() is { ip: { } last } server) (ip, port) = (last, server.port);
        return text;
    }

    void Choose(LoginMode mode)
    {
        _mode = (supportedLoginModeMask & 1 << (int)mode) != 0 ? mode : LoginMode.Quick;
        for (int i = 0; i < s_modes.Length; i++) Find<Image>($"Modes/Mode{i}").color = s_modes[i] == _mode ? s_chosen : s_other;
        SetUIElements(_mode == LoginMode.Guest ? UIElement.GuestTips : UIElement.None, UIElement.GuestTips);
    }

    /// <summary>The plate below the note is as large as its text; without one there is none.</summary>
    void Say(string text)
    {
        _notesKnocking = false;
        Text note = Find<Text>("Note/Text");
        note.text = text;
        RectTransform plate = Find<RectTransform>("Note/Plate");
        plate.gameObject.SetActive(text.Length > 0);
        plate.sizeDelta = note.preferredSize + s_aroundNote;
    }

    T Find<T>(string path) where T : Component => transform.Find(path)!.GetComponent<T>()!;
}
