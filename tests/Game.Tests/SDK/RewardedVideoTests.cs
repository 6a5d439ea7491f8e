/*
 * Drives rewarded videos, analytics properties and review requests through static hooks, with no
 * video network behind them. The constructor replaces the waiting and tip hooks with ones that
 * write to a shared list, and the tests raise the video events themselves, so the list shows the
 * exact order of calls. Dispose puts the earlier hooks back and empties the event. Steps of the
 * headless host supply the frames that delayed answers need.
 */
using System;
using System.Collections.Generic;
using System.Reflection;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using Network;
using Network.Messages.PlumeGame.Bridge;
using PlumeGame;
using VideoEvent = Morvek.SDK.SDK_APIBridgeBase.RewardVideoEvent;

namespace Game.Tests.SDK;

public sealed class RewardedVideoTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly List<string> _heard = [];
    readonly Func<float, int>? _start = CommonUtilsAPI.API_StartWaiting;
    readonly Func<int, bool>? _stop = CommonUtilsAPI.API_StopWaiting;
    readonly Action<int, bool>? _tips = CommonUtilsAPI.API_ShowTipsWithLog;

    public RewardedVideoTests()
    {
        GameFacades.Bind();
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        // The 7 is the token of the waiting sign. It returns in "stop 7", which shows that the
        // sign is stopped with the token its start gave.
        CommonUtilsAPI.API_StartWaiting = _ => Note("wait", 7);
        CommonUtilsAPI.API_StopWaiting = token => Note($"stop {token}", true);
        CommonUtilsAPI.API_ShowTipsWithLog = (id, _) => _heard.Add($"tip {id}");
    }

    public void Dispose()
    {
        (CommonUtilsAPI.API_StartWaiting, CommonUtilsAPI.API_StopWaiting, CommonUtilsAPI.API_ShowTipsWithLog) = (_start, _stop, _tips);
        SDK_APIBridgeBase.onRewardVideoEvent.Reset();
    }

    [Fact]
    public void The_player_gets_the_reward_when_the_network_says_so_and_the_waiting_sign_goes()
    {
        SDK_APIBridgeBase.onRewardVideoEvent += played => _heard.Add($"{played.type}");
        // The second Play replaces the callback of this one, so "dropped" must not turn up in the
        // list, though both calls put up a waiting sign.
        RewardedVideoAdAPI.Play(AdvType.FreeReward, () => _heard.Add("dropped"), 3);
        RewardedVideoAdAPI.Play(AdvType.FreeReward, () => _heard.Add("reward"), 3);
        // This build has no network of videos.
        Assert.Equal(["wait", "tip 1000200", "wait", "tip 1000200"], _heard);
        _heard.Clear();
        // The test's own listener was added before Play, and it notes each event first. So
        // "reward" stands after RewardVideoReward and before RewardVideoClosed, and the two stops
        // at the end answer the two waits.
        Raise(VideoEvent.Type.RewardVideoImpression, VideoEvent.Type.RewardVideoReward, VideoEvent.Type.RewardVideoClosed);
        for (int i = 0; i < 10; i++) _host.Step(0.1);
        Assert.Equal(["RewardVideoImpression", "RewardVideoReward", "reward", "RewardVideoClosed", "stop 7", "stop 7"], _heard);
    }

    /// <summary>The server used to hear of the second video first, and a game that pauses for videos stood still from then on.</summary>
    [Fact]
    public void A_reward_can_start_the_next_video_at_once()
    {
        (CommonUtilsAPI.API_StartWaiting, CommonUtilsAPI.API_ShowTipsWithLog) = (null, null);
        (Func<(int, bool)>? pause, CommonUtilsAPI.ResumeAppFunc? resume) = (CommonUtilsAPI.API_PauseApp, CommonUtilsAPI.API_ResumeApp);
        // With the start and tip hooks set to null, the list holds just pauses, resumes and
        // messages to the server. The 5 is the token that the resume has to bring back.
        CommonUtilsAPI.API_PauseApp = () => Note("pause", (5, true));
        CommonUtilsAPI.API_ResumeApp = (ref int token, bool _) => Note($"resume {token}", true);
        // The platform is a private static field, so it is set by reflection and put back below
        // for the tests that follow.
        FieldInfo platform = typeof(EngineUtils).GetField("s_buildPlatform", BindingFlags.Static | BindingFlags.NonPublic)!;
        object? own = platform.GetValue(null);
        platform.SetValue(null, BuildPlatform.iOS);
        Networker.sharedInstance!.postMessageHook += Hear;
        // The reward callback calls Play while the first video's reward event is still being
        // handled. "begin 2" must therefore follow RewardVideoReward in the list, and "resume 5"
        // must still come before the close is reported.
        RewardedVideoAdAPI.Play(AdvType.FreeReward, () => RewardedVideoAdAPI.Play(AdvType.FreeReward, null, 2), 1);
        Raise(VideoEvent.Type.RewardVideoImpression, VideoEvent.Type.RewardVideoReward, VideoEvent.Type.RewardVideoClosed);
        Networker.sharedInstance.postMessageHook -= Hear;
        platform.SetValue(null, own);
        (CommonUtilsAPI.API_PauseApp, CommonUtilsAPI.API_ResumeApp) = (pause, resume);
        Assert.Equal(["begin 1", "pause", "RewardVideoImpression", "RewardVideoReward", "begin 2", "resume 5", "RewardVideoClosed"], _heard);

        // A message that is not a U2G_AdBegin is cast to U2G_AdStatue, so a different kind of
        // message sent while the hook is on would throw.
        void Hear(ID32 id, BaseMessage message, bool isSent) =>
            _heard.Add(message is U2G_AdBegin begin ? $"begin {begin.m_id}" : $"{(VideoEvent.Type)((U2G_AdStatue)message).m_statue}");
    }

    [Fact]
    public void Analytics_know_each_property_and_tell_nobody()
    {
        Assert.False(SDK_APIBridgeBase.IThinkingDataSDK.sharedInstance!.IsEnabled());
        Assert.True(ThinkingData_User.Get(ThinkingData_User.PropertyName.resource_3, out ThinkingData_User.PropertyInfo? info));
        Assert.Equal(("item_id:int", 99), (info!.userDataType, info.userData.GetInt32()));
        // The number 67 belongs to no known property, and Get answers false for it rather than
        // throwing.
        Assert.False(ThinkingData_User.Get((ThinkingData_User.PropertyName)67, out _));
    }

    /// <summary>
    /// The first request is accepted and answered some frames later. The second, made in the same
    /// frame, is refused and gets its false at once, which is why one answer is there before any
    /// step. When the first has been answered, a new request is accepted again.
    /// </summary>
    [Fact]
    public void Only_one_review_is_asked_for_in_a_frame()
    {
        List<bool> answers = [];
        Assert.True(IAppRating.Static.LaunchReviewFlow(answers.Add));
        Assert.False(IAppRating.Static.LaunchReviewFlow(answers.Add));
        Assert.Equal([false], answers);
        for (int i = 0; i < 3; i++) _host.Step(0.01);
        Assert.Equal([false, false], answers);
        Assert.True(IAppRating.Static.LaunchReviewFlow(answers.Add));
    }

    static void Raise(params ReadOnlySpan<VideoEvent.Type> events)
    {
        foreach (VideoEvent.Type type in events) SDK_APIBridgeBase.onRewardVideoEvent.Invoke(new VideoEvent { type = type });
    }

    /// <summary>
    /// Writes the text down and hands back the answer, so a hook that must return a value fits in
    /// one expression.
    /// </summary>
    T Note<T>(string text, T answer)
    {
        _heard.Add(text);
        return answer;
    }
}
