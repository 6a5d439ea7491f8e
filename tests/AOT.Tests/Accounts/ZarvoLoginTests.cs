/*
 * Runs the login routine of Zarvo against a fake SDK and checks which calls it makes and whether
 * it ends logged in. The test queues up answers, hands the fake's type to StartLogin and lets a
 * behaviour run the routine while the host steps 100 frames. An answered call takes the next
 * answer off the queue and raises Zarvo.callback before it returns, so the routine must cope with
 * a reply that comes within the call itself.
 */
using System;
using System.Collections.Generic;
using Engine;
using Zarvo = Morvek.SDK.DistChannelSDKAPI.ZarvoSDK_API;

namespace Morvek.Tests.Accounts;

public sealed class ZarvoLoginTests : IDisposable
{
    static readonly List<string> s_calls = [];
    /// <summary>
    /// Static and not cleared between cases, so a row must hold as many answers as it expects
    /// answered calls, or the rest reach the next case.
    /// </summary>
    static readonly Queue<(string from, int code)> s_answers = [];

    /// <summary>Answers each step with the next of the prepared answers.</summary>
    static class FakeSDK
    {
        public static bool Setup() => Note(nameof(Setup), false);
        public static bool ToLauncher() => Note(nameof(ToLauncher), true);
        public static void ToLogin(string kind) => Note(nameof(ToLogin) + kind, true);

        static bool Note(string call, bool isAnswered)
        {
            s_calls.Add(call);
            // Setup passes false and takes nothing, so the first answer goes to ToLauncher.
            if (isAnswered && s_answers.TryDequeue(out (string from, int code) answer))
                Zarvo.callback.Invoke(new Zarvo.CallbackData { from = answer.from, code = answer.code, openId = "player", access_token = "token" });
            return true;
        }
    }

    sealed class Runner : Behaviour;

    readonly HeadlessHost _host = TestHost.Get();

    public ZarvoLoginTests() => s_calls.Clear();

    public void Dispose() => Zarvo.ResetLoginResult();

    [Theory]
    [InlineData("toLauncher:200", "Setup ToLauncher", true)]
    [InlineData("toLauncher:-3 toLauncher:401 toLauncher:200", "Setup ToLauncher ToLauncher ToLogin*", true)]
    [InlineData("toLauncher:401 toLauncher:401 toLauncher:401 toLauncher:401", "Setup ToLauncher ToLogin* ToLogin* ToLogin*", false)]
    [InlineData("init:900", "Setup ToLauncher", false)]
    public void The_SDK_may_ask_to_repeat_a_step_a_few_times(string answers, string calls, bool isLoggedIn)
    {
        foreach (string answer in answers.Split(' ')) s_answers.Enqueue((answer.Split(':')[0], int.Parse(answer.Split(':')[1])));
        var runner = new GameObject("login").AddComponent<Runner>();
        runner.StartRoutine(Zarvo.StartLogin(true, typeof(FakeSDK), false, null, null));
        for (int i = 0; i < 100; i++) _host.Step(0.1);
        EngineObject.Destroy(runner.gameObject);
        Assert.Equal(calls, string.Join(' ', s_calls));
        Assert.Equal(isLoggedIn, Zarvo.GetLoginResult()?.isLoggedIn ?? false);
        // The routine must have taken its listener off again, whether login succeeded or not.
        Assert.Equal(0, Zarvo.callback.count);
    }
}
