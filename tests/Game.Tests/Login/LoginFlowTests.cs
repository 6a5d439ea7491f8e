/*
 * Plays whole logins against a game server and a sign-in channel that the test controls. A test
 * starts the flow with _stage.Flow.Restart, takes its connection with Accept, reads the client's
 * message with Receive, answers with Send or LetIn, and moves frames on with StepUntil; errorCode,
 * checkpoint, Context and States then tell how it went. The channel in Providers.Quick and the
 * host names are shared by the process, so Dispose signs out and clears them. _log keeps the
 * messages, in which tokens and guest accounts must not turn up.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Services.Authentication;
using NetProto;
using PlumeGame;
using PlumeGame.Login;

namespace Game.Tests.Login;

public sealed class LoginFlowTests : IDisposable
{
    readonly LogNotes _log = new();
    readonly LoginStage _stage = new();

    /// <summary>Nobody takes the beacons, at once. A host name that leads nowhere would hold them up for seconds, with those of the next test.</summary>
    public LoginFlowTests() => TestHost.HostNames["beacons.plume.test"] = "127.0.0.1:1";

    public void Dispose()
    {
        // The channel lives as long as the process, and would know the player in the next test.
        if (Providers.Quick.IsReady()) Providers.Quick.SignOut();
        _stage.Dispose();
        TestHost.HostNames.Clear();
        _log.Dispose();
    }

    LoginContext Context => _stage.Flow.context!;

    /// <summary>The collector takes nothing, so each step is told to it; again where the line breaks before the answer.</summary>
    [Fact]
    public void A_player_of_the_channel_gets_in_with_its_token_which_no_log_holds()
    {
        // In rising order, because they are compared one by one with a SortedSet. That set also
        // swallows repeats and does not care in which order the beacons came in.
        int[] steps = [30100, 30200, 30300, 30301, 30302, 30303, 30401, 30500, 30600, 30610, 30611, 30700, 30702, 30900];
        // The channel starts but once, and another test may have had it.
        if (Providers.Quick.IsReady()) steps = [.. steps.Except([30200])];
        SortedSet<int> beacons = [];
        using var services = new LocalServer(context =>
        {
            using HttpListenerResponse answer = context.Response;
            if (context.Request.RawUrl == "/signin") answer.OutputStream.Write("""{ "uid": "u1", "token": "tok-7f3a", "name": "Ash" }"""u8);
            else
            {
                using var body = new StreamReader(context.Request.InputStream);
                int beacon = JsonNode.Parse(Encoding.UTF8.GetString(Convert.FromBase64String(body.ReadToEnd())))!.Get("action", 0);
                // The launcher's own files may load meanwhile.
                if (beacon >= steps[0]) lock (beacons) beacons.Add(beacon);
                answer.StatusCode = 500;
            }
            return Task.CompletedTask;
        });
        // Both hosts lead to the one local server, which knows a sign-in by its path and takes the
        // rest for beacons. This replaces the dead address that the constructor has set.
        foreach (string host in (ReadOnlySpan<string>)["accounts.plume.test", "beacons.plume.test"])
            TestHost.HostNames[host] = services.Url["http://".Length..];
        PlayerPrefs.SetString("QUICKSDK_ACCOUNT", "Ash");

        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Quick);
        _stage.Accept();
        Dataset request = _stage.Receive().Fields, info = request.Get<Dataset>("m_info")!;
        Assert.Equal(
            (14, "u1", "tok-7f3a", "android", "1001"),
            (info.Get<sbyte>("m_accountType"), info.Get<string>("m_uid"),
                request.Get<string>("m_parm1"), request.Get<string>("m_parm2"), request.Get<string>("m_parm3")));
        _stage.LetIn(42);
        // The beacons travel beside the login, so the lobby may open before the last of them has
        // come in. The comparison below needs both.
        _stage.StepUntil(() => _stage.States.Count > 0 && beacons.Count >= steps.Length);
        Assert.Equal((GameStateId.Lobby, "Quick"), (Assert.Single(_stage.States), LoginFlowBase.GetLoginMode()));
        lock (beacons) Assert.Equal(steps, beacons);
        Assert.DoesNotContain(_log.Messages, static message => message.Contains("tok-7f3a"));
    }

    /// <summary>The channel takes no second question, so the second login used to wait for its own answer until its time was up.</summary>
    [Fact]
    public void A_login_that_follows_a_broken_off_one_hears_what_the_channel_answers()
    {
        // The two events hold the channel's question open: the server sets isAsked when it comes
        // in, and answers after the test has set isAnswered. They are declared before the server
        // and so are disposed after it.
        using var isAsked = new ManualResetEventSlim();
        using var isAnswered = new ManualResetEventSlim();
        using var services = new LocalServer(context => Task.Run(() =>
        {
            isAsked.Set();
            isAnswered.Wait();
            context.Response.StatusCode = 500;
            context.Response.Close();
        }));
        TestHost.HostNames["accounts.plume.test"] = services.Url["http://".Length..];
        PlayerPrefs.SetString("QUICKSDK_ACCOUNT", "Ash");
        // Who signed in in another test would get in without a question.
        Providers.Quick.ResetCredentials();
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Quick);
        _stage.StepUntil(() => isAsked.IsSet);
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Quick);
        // This message shows that the second login has asked while the first question was still
        // open. The answer with status 500 then has to reach the second login, whose errorCode
        // leaves 0.
        _stage.StepUntil(() => _log.Count("SignIn is not finish yet") > 0);
        isAnswered.Set();
        _stage.StepUntil(() => _stage.Flow.errorCode != 0);
    }

    /// <summary>As where the network was missing at the start of the game.</summary>
    [Fact]
    public void A_channel_that_could_not_start_is_tried_again_by_the_next_login()
    {
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Quick);
        _stage.StepUntil(Providers.Quick.IsReady);
        // A channel that is already up is made to fail through its listener: onInitFailed, called
        // on an object of the test's own, turns the shared provider back to not ready. The second
        // Restart has to bring it up from there.
        var channel = new GameObject("channel").AddComponent<QuickProvider.Listener>();
        channel.onInitFailed(null);
        EngineObject.Destroy(channel.gameObject);
        Assert.False(Providers.Quick.IsReady());
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Quick);
        _stage.StepUntil(Providers.Quick.IsReady);
    }

    [Fact]
    public void A_guest_gets_an_account_and_comes_back_to_it_without_the_full_way()
    {
        // No new list can be had. From now on the guest has a game on this server, whatever the next one offers.
        ServerListDataHelper.sharedInstance!.data!.fallback = true;
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.Accept();
        FormMessage request = _stage.Receive();
        Dataset info = request.Fields.Get<Dataset>("m_info")!;
        // A guest without an account sends an empty uid. The server then names one with
        // G2U_VisitorUid before it lets the player in.
        Assert.Equal(
            ("U2G_RequestLogin", (sbyte)GameServerAccountType.Guest_Android, ""), (request.Name, info.Get<sbyte>("m_accountType"), info.Get<string>("m_uid")));
        _stage.Send("G2U_VisitorUid", static fields => fields.Set("m_uid", "g-secret"));
        _stage.LetIn(42);
        _stage.StepUntil(() => _stage.States.Count > 0);
        Assert.Equal([GameStateId.Lobby], _stage.States);
        Assert.Equal("Here", ServerListDataHelper.curSelectedServer);
        Assert.Equal((LoginActionId.Finished, 42, "g-secret"), (Context.curAction, Context.loginResult.m_userId, Context.loginAccountInfo.account));
        Assert.Equal(("Guest", "g-secret"), (LoginFlowBase.GetLoginMode(), LoginFlowBase.GetLoginAccountFromPrefs(null, guest: true)));
        Assert.True(LoginFlow.TryGetLastLoginAccountInfo(out GameServerAccountType type, out _, out _) && type == GameServerAccountType.Guest_Android);

        // The next start of the game. The server no longer knows the sign: no dialog, but the full way.
        _stage.LeaveGame();
        LoginFlowBase.SaveConnectSign("sign");
        LoginFlowBase.s_isFirstTimeLogin = true;
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.Accept();
        FormMessage fast = _stage.Receive();
        Assert.Equal(
            ("U2G_LoginFast", "sign", "g-secret"), (fast.Name, fast.Fields.Get<string>("m_sign"), fast.Fields.Get<Dataset>("m_info")!.Get<string>("m_uid")));
        // A refusal of the short way is not a failed login: the flow connects once more and sends
        // the same uid again, without a question to the player.
        _stage.Send("G2U_LoginFailed", static fields => fields.Set("m_failed", (sbyte)-8));
        _stage.Accept();
        Assert.Equal("g-secret", _stage.Receive().Fields.Get<Dataset>("m_info")!.Get<string>("m_uid"));
        Assert.Empty(_stage.Questions);
        Assert.False(Context.failed);
        Assert.DoesNotContain(_log.Messages, static message => message.Contains("g-secret") || message.Contains("Dump Message Queue"));
    }

    /// <summary>An earlier build had one account for all servers, without a word about whose it is.</summary>
    [Fact]
    public void A_guest_has_a_game_on_each_server_and_a_new_one_where_the_server_has_forgotten_them()
    {
        ServerListDataHelper list = ServerListDataHelper.sharedInstance!;
        list.data!.serverList!.Add(new() { name = "There", id = 8, ip = "127.1", port = _stage.Port });
        // This account belongs to no server yet, so it is offered to each that has no guest of its
        // own: first to 7, which confirms it, then to 8, which refuses it and is sent an empty uid
        // the next time.
        LoginFlowBase.SaveLoginAccountToPrefs("g-old", save: true, guest: true);
        (int Server, string Account, string? Given)[] logins =
        [
            (7, "g-old", "g-old"), (8, "g-old", null), (8, "", "g-there"), (7, "g-old", "g-old"), (8, "g-there", "g-there"),
            // A server that takes nobody in has forgotten nobody.
            (7, "g-old", null), (7, "", null), (7, "g-old", null), (7, "", "g-new"), (7, "g-new", "g-new"),
            // A server that has lost its players gets them back from a copy, which does not know who came since.
            (7, "g-new", null), (7, "g-old", "g-old"), (8, "g-there", "g-there"),
        ];
        // Account is the uid that the client has to send, Given the one that the server answers
        // with, or null for a refusal with -3. On server 7 a refused g-old is followed by an empty
        // uid; when that is refused too, g-old is offered again. Once the empty uid has brought
        // g-new, a refusal of g-new leads back to g-old.
        foreach ((int server, string account, string? given) in logins)
        {
            list.SaveCurrentServerName(server == 7 ? "Here" : "There", server);
            _stage.States.Clear();
            _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
            _stage.Accept();
            Assert.Equal((server, account), (server, _stage.Receive().Fields.Get<Dataset>("m_info")!.Get<string>("m_uid")));
            if (given == null) _stage.Send("G2U_LoginFailed", static fields => fields.Set("m_failed", (sbyte)-3));
            else
            {
                _stage.Send("G2U_VisitorUid", fields => fields.Set("m_uid", given));
                _stage.LetIn(42);
            }
            _stage.StepUntil(() => Context.failed || _stage.States.Count > 0);
            _stage.LeaveGame();
        }
        LoginFlowBase.DeleteLoginAccountFromPrefs(save: true, guest: true);
        // The last row was played on server 8, so the deletion takes the guest from there and
        // leaves the one of server 7.
        Assert.Equal(("", "g-old"), (GuestAccounts.Find(new(8, "", $"127.1:{_stage.Port}")), GuestAccounts.Find(new(7, "", _stage.Address))));
        // A server that has moved, one with another number, and both at once.
        GuestServer[] changed = [new(7, "", "moved:1"), new(9, "", _stage.Address), new(9, "Here", "moved:1")];
        // One match is enough, be it the number, the address or the name: each of the three shares
        // just one of them with server 7.
        Assert.Equal(["g-old", "g-old", "g-old"], changed.Select(GuestAccounts.Find));
    }

    [Fact]
    public void Two_games_that_run_side_by_side_keep_the_guests_of_both()
    {
        string file = Application.persistentDataPath + "/secure.bin";
        GuestServer here = new(7, "Here", _stage.Address), there = new(8, "There", "there:1");
        GuestAccounts.Save(here, "g-here");
        // These bytes hold g-here. Saving and deleting the account afterwards leaves this game
        // without it, so once the bytes are put back, the file alone knows it. Save has to read
        // the file again before it adds g-there, or g-here would be lost.
        byte[] ofOther = System.IO.File.ReadAllBytes(file);
        LoginFlowBase.SaveLoginAccountToPrefs("g-here", save: true, guest: true);
        LoginFlowBase.DeleteLoginAccountFromPrefs(save: true, guest: true);
        // The other game has saved after this one has read.
        System.IO.File.WriteAllBytes(file, ofOther);
        GuestAccounts.Save(there, "g-there");
        Assert.Equal(("g-here", "g-there"), (GuestAccounts.Find(here), GuestAccounts.Find(there)));
    }

    [Fact]
    public void Who_plays_as_a_guest_at_the_next_start_does_not_get_into_the_last_players_account()
    {
        // The sign goes with the last request, which a Quick account made. A guest must not use
        // it, so the full request with an empty uid is expected here and not U2G_LoginFast.
        LoginFlowBase.SaveConnectSign("sign");
        LastLogin.SaveRequest(
            new() { m_accountType = (sbyte)GameServerAccountType.Quick, m_appVersion = "1", m_deviceId = "d", m_uid = "Ash" }, _stage.Address);
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.Accept();
        FormMessage request = _stage.Receive();
        Assert.Equal(("U2G_RequestLogin", ""), (request.Name, request.Fields.Get<Dataset>("m_info")!.Get<string>("m_uid")));
    }

    [Theory]
    [InlineData(-6, "busy", "1010162")]
    [InlineData(-5, "You were rude.", "You were rude.")]
    [InlineData(-3, "", "1010160")]
    public void A_refusal_is_told_and_ends_the_login(sbyte code, string reason, string told)
    {
        Func<int, string?>? texts = CommonUtilsAPI.API_GetLocalizedText;
        // Each text becomes its own number, so the last column can name the text that is shown:
        // 1010162 for -6, although a reason came with it, and 1010160 for -3, while -5 shows the
        // server's own words. The delegate is static, hence the finally.
        CommonUtilsAPI.API_GetLocalizedText = static id => $"{id}";
        try
        {
            LoginFlowBase.SaveConnectSign("sign");
            _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
            _stage.Accept();
            _stage.Receive();
            _stage.Send("G2U_LoginFailed", fields =>
            {
                fields.Set("m_failed", code);
                fields.Set("m_reason", reason);
            });
            _stage.StepUntil(() => Context.failed);
        }
        finally
        {
            CommonUtilsAPI.API_GetLocalizedText = texts;
        }
        Assert.StartsWith(told, Assert.Single(_stage.Questions));
        Assert.Equal((-200, 2101, false), (_stage.Flow.errorCode, _stage.Flow.checkpoint, _stage.Flow.isLogining));
        Assert.False(LastLogin.TryGetRequest(out _, out string sign) || sign.Length > 0);
        Assert.Contains(
            _log.Messages,
            message => message.Contains($"Login flow error: -200, message: 'The game server refused the login, for reason {code}', at: 2101, extra: '"));
    }

    [Fact]
    public void A_typed_name_signs_in_and_can_take_over_a_guests_game()
    {
        // The token fits this login in type and address, which is why the server is asked about
        // the account before the login request goes out.
        LoginFlowBase.SaveGuestBindingToken("guest-token", (int)GameServerAccountType.None, _stage.Address);
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Default);
        _stage.StepUntil(() => Context.curAction == LoginActionId.LoginSDK);
        Context.loginAccountInfo.account = " Ash ";
        _stage.Accept();
        FormMessage question = _stage.Receive();
        Assert.Equal("U2G_UserIsExist", question.Name);
        // After the answer 1 the request carries the token, to bind the guest's game to the
        // account. Once the player is let in, the token is gone from the store.
        _stage.Send("G2U_UserIsExistResult", static fields => fields.Set("m_result", (sbyte)1));
        FormMessage request = _stage.Receive();
        Assert.Equal(("U2G_RequestLoginAndBind", "guest-token"), (request.Name, request.Fields.Get<string>("m_bindToken")));
        Assert.Single(_stage.Questions);
        _stage.LetIn(5);
        _stage.StepUntil(() => _stage.States.Count > 0);
        Assert.Equal("", LoginFlowBase.GetGuestBindingToken(out _, out _));
        Assert.DoesNotContain(_log.Messages, static message => message.Contains("guest-token"));
    }

    [Theory]
    [InlineData((int)GameServerAccountType.None, "elsewhere:1", false)]
    [InlineData((int)GameServerAccountType.Google, null, false)]
    [InlineData((int)GameServerAccountType.None, null, true)]
    public void A_guests_game_waits_for_the_login_to_which_it_belongs(int type, string? address, bool isAsked)
    {
        // An attribute takes constants only, and the stage's address is known at run time, so null
        // stands for it. The token stays saved in all three rows, since no request has carried it.
        LoginFlowBase.SaveGuestBindingToken("guest-token", type, address ?? _stage.Address);
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Default);
        _stage.StepUntil(() => Context.curAction == LoginActionId.LoginSDK);
        Context.loginAccountInfo.account = "Ash";
        _stage.Accept();
        // Where it belongs, the server is asked whether the account has a game, and says nothing.
        if (isAsked) Assert.Equal("U2G_UserIsExist", _stage.Receive().Name);
        Assert.Equal("U2G_RequestLogin", _stage.Receive().Name);
        _stage.LetIn(5);
        _stage.StepUntil(() => _stage.States.Count > 0);
        Assert.Equal("guest-token", LoginFlowBase.GetGuestBindingToken(out _, out _));
    }

    /// <summary>Nobody else may bring back the line on which the login goes on.</summary>
    [Fact]
    public void A_line_that_breaks_before_the_login_is_over_is_brought_back_by_the_login()
    {
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.Accept();
        Assert.Equal("U2G_RequestLogin", _stage.Receive().Name);
        _stage.Send("G2U_VisitorUid", static fields => fields.Set("m_uid", "g-secret"));
        _stage.Send("G2U_LoginSuccess", static fields => fields.Set("m_userId", 42L));
        // The login has succeeded, but the flow still waits at 2185. The next Accept takes the
        // connection that the login opens anew, on which the full request is sent again.
        _stage.StepUntil(() => _stage.Flow.checkpoint == 2185);
        _stage.Accept();
        Assert.Equal("U2G_RequestLogin", _stage.Receive().Name);
        // A further request within these frames would mean that something besides the login had
        // brought the line back as well.
        int frames = 0;
        _stage.StepUntil(() => ++frames > 20);
        Assert.False(_stage.HasMessage);
        _stage.LetIn(42);
        _stage.StepUntil(() => _stage.States.Count > 0);
    }

    /// <summary>As one who signs in on two devices at once.</summary>
    [Theory]
    [InlineData(true, "G2U_KickOut", "m_reason", 1, -300)]
    [InlineData(false, "G2U_KickOut", "m_reason", 1, -300)]
    [InlineData(true, "G2U_LoginFailed", "m_failed", -6, -200)]
    [InlineData(false, "G2U_LoginFailed", "m_failed", -6, -200)]
    public void Who_is_thrown_out_right_after_being_let_in_does_not_get_into_the_game_without_a_line(
        bool knowsGuide, string message, string field, sbyte reason, int error)
    {
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.Accept();
        _stage.Receive();
        _stage.Send("G2U_VisitorUid", static fields => fields.Set("m_uid", "g-secret"));
        // The two branches leave the login at different points when the blow falls. In both the
        // game has to stay shut: no state is entered, and the error is -300 for a kick and -200
        // for a refusal.
        if (knowsGuide) _stage.LetIn(42);
        else _stage.Send("G2U_LoginSuccess", static fields => fields.Set("m_userId", 42L));
        _stage.Send(message, fields => fields.Set(field, reason));
        _stage.StepUntil(() => Context.failed || _stage.States.Count > 0);
        Assert.Equal((error, 0), (_stage.Flow.errorCode, _stage.States.Count));
    }

    /// <summary>Each attempt waits longer than the one before.</summary>
    [Fact]
    public void Without_a_server_the_login_gives_up_after_three_attempts()
    {
        Language language = Locale.curLanguage;
        _stage.CloseServer();
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.StepUntil(() => _stage.Flow.checkpoint == 1956);
        // The time is taken from the first wait for a connection, at 1956, to the failure, and the
        // three growing waits have to add up to 36 to 42 seconds. The language is switched for
        // this stretch alone, so that the error text below is known.
        int start = Utils.GetSystemTicksMS();
        Locale.curLanguage = Language.zh;
        _stage.StepUntil(() => Context.failed, 0.1);
        Locale.curLanguage = language;
        Assert.InRange(Utils.GetSystemTicksMS() - start, 36_000, 42_000);
        Assert.Equal(3, _log.Messages.Count(static message => message == "LoginProcess: 84%, __LINE__ = 1956"));
        Assert.Contains(
            _log.Messages, static message => message.StartsWith("Login flow error: -4, message: '客户端连接服务器超时: net.connected == False', at: 1963, extra: ''"));
    }

    [Fact]
    public void A_login_without_an_open_server_ends_with_a_report_and_can_be_given_one()
    {
        // The closed server ends the login with -201. Without a list, and with a start at the
        // connect step, it is -60, until SetIPAddress gives an address that makes up for the
        // missing list.
        ServerListDataHelper.sharedInstance!.data!.serverList![0].status = ServerListDataHelperAPI.ServerStatus.Closed;
        _stage.Flow.Restart(LoginActionId.Start, LoginMode.Guest);
        _stage.StepUntil(() => Context.failed);
        Assert.Equal((-201, 1818), (_stage.Flow.errorCode, _stage.Flow.checkpoint));

        ServerListDataHelper.sharedInstance.data = null;
        _stage.Flow.Restart(LoginActionId.ConnectToGS, null);
        _stage.StepUntil(() => Context.failed);
        Assert.Equal((-60, LoginActionId.ConnectToGS), (_stage.Flow.errorCode, Context.curAction));

        _stage.Flow.SetIPAddress("127.0.0.1", _stage.Port);
        _stage.Flow.Restart(LoginActionId.ConnectToGS, null);
        _stage.Accept();
        Assert.Equal("U2G_RequestLogin", _stage.Receive().Name);
    }

    [Fact]
    public void A_logout_alone_leaves_the_player_at_the_login()
    {
        // The flow sets this back to None when it has logged out, so the wish holds for one start.
        _stage.Flow.args.logout = LogoutMode.OnlyLogout;
        _stage.Flow.Restart(null, LoginMode.Guest);
        _stage.StepUntil(() => Context.curAction == LoginActionId.Idle);
        Assert.Equal((LogoutMode.None, false), (_stage.Flow.args.logout, Context.failed));
    }

    [Fact]
    public void Loading_steps_share_the_wait_and_cannot_hold_up_a_frame()
    {
        int frame = -1, calls = 0;
        // The condition ++calls < 0 does not come true, so the first step counts its calls and
        // stays unfinished. The quick one is done and leaves the list within the same call.
        List<(string, Func<bool>)> steps = [("waits for a later frame", () => ++calls < 0), ("quick", static () => true)];
        float rest = LoginStateBase.ExecuteTaskFromStack(ref frame, steps, 1, 2, false, 0.15f);
        Assert.InRange(rest, 0.3f, 0.85f);
        Assert.Single(steps);
        Assert.True(calls > 0);
        // The unfinished step is put off by 2 to 12 frames. Until then a further call runs nothing
        // and returns 1.
        Assert.InRange(frame - Time.frameCount, 2, 12);
        calls = 0;
        Assert.Equal(1, LoginStateBase.ExecuteTaskFromStack(ref frame, steps, 1, 2, false, 0.15f));
        Assert.Equal(0, calls);
        // Back to -1, so that no earlier wait stands in the way. A step that throws is run once,
        // its exception does not come out, and the next try is put off by more than 20 frames.
        frame = -1;
        LoginStateBase.ExecuteTaskFromStack(ref frame, [("fails", () => ++calls < 0 ? true : throw new InvalidOperationException("a step"))], 1, 2, false, 0.15f);
        Assert.Equal((1, true), (calls, frame > Time.frameCount + 20));
        frame = -1;
        Assert.Equal(1, LoginStateBase.ExecuteTaskFromStack(ref frame, [("quick", static () => true)], 1, 2, false, 0.15f));
    }
}
