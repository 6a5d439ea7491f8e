/*
 * Drives one curve modifier with m_manualUpdate set, so that its time moves when a test calls
 * Step. Tween adds a linear curve of one second to a channel and writes the states it goes through
 * into _told. The tests compare the blended result after a step, and _told with the order in which
 * tasks should end.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;
using static ZUVovadar.GOU_CurveModifier;

namespace PlumeGame.Tests.Kit;

public sealed class CurveModifierTests : IDisposable
{
    readonly SceneParts _scene = new();
    readonly GOU_CurveModifier _modifier;
    readonly List<TaskState> _told = [];

    public CurveModifierTests()
    {
        _modifier = _scene.Add<GOU_CurveModifier>(("m_manualUpdate", true));
        _scene.Appear();
    }

    public void Dispose() => _scene.Dispose();

    void Tween(float from, float to, BlendType blend, ID32 channel, Action<TaskState>? listener = null) =>
        _modifier.AddTweenCurveEx(TweenType.Linear, from, to, 1, blend, channel, onEvent: ActionClosure<TaskState>.Create(state =>
        {
            // Noted before the listener runs, so what the listener sets off comes after it in the
            // list.
            _told.Add(state);
            listener?.Invoke(state);
        }));

    float Step(float seconds)
    {
        _modifier.ManualUpdate(seconds);
        return _modifier.curResult;
    }

    [Fact]
    public void Channels_change_the_value_one_after_the_other_and_the_tasks_of_one_wait_for_each_other()
    {
        ID32 first = AllocChannelId(), second = AllocChannelId();
        Tween(2, 4, BlendType.Replace, first);
        Tween(0.25f, 0.25f, BlendType.Additive, second);
        // Shares its channel with the first tween and waits for that one's second to pass. The
        // third step therefore gives 10, with the additive tween already over.
        Tween(10, 10, BlendType.Replace, first);
        Assert.Equal([1.75f, 3.75f, 10], new[] { Step(0.5f), Step(0.5f), Step(0.5f) });
        Assert.Equal([TaskState.Finished, TaskState.Destroied, TaskState.Finished, TaskState.Destroied], _told);
        _told.Clear();
        Assert.True(_modifier.StopChannel(first, true));
        // The flag true puts Canceled before Destroied; with false, as for StopAll in the next
        // test, Destroied comes alone.
        Assert.Equal([TaskState.Canceled, TaskState.Destroied], _told);
        Assert.Equal((1, false, false), (Step(0.5f), _modifier.hasResult, _modifier.enabled));
    }

    [Fact]
    public void Who_hears_of_an_end_may_stop_channels_and_add_others()
    {
        ID32 first = AllocChannelId(), second = AllocChannelId();
        Tween(2, 2, BlendType.Replace, first, state =>
        {
            if (state == TaskState.Finished) _modifier.StopChannel(first, false);
        });
        Tween(3, 3, BlendType.Multiplicative, second, state =>
        {
            if (state == TaskState.Destroied) Tween(5, 5, BlendType.Replace, second);
        });
        // 2 times 3. During this step one listener stops its own channel and the other adds the 5
        // that the next step returns.
        Assert.Equal(6, Step(1));
        Assert.Equal(5, Step(0.1f));
        _told.Clear();
        Tween(7, 7, BlendType.Replace, first, state => Tween(8, 8, BlendType.Replace, first));
        _modifier.StopAll(false);
        Assert.Equal([TaskState.Destroied, TaskState.Destroied], _told);
        // The 8 was added from inside StopAll and outlives it.
        Assert.Equal(8, Step(0.1f));
    }

    [Fact]
    public void A_pooled_object_begins_without_the_curves_of_its_last_user()
    {
        Tween(2, 2, BlendType.Replace, AllocChannelId());
        _modifier.baseValue = 5;
        Assert.Equal(2, Step(0.1f));
        _modifier.OnDespawned();
        Assert.Equal([TaskState.Canceled, TaskState.Destroied], _told);
        // Not 5: the base value is back at 1 too.
        Assert.Equal((1, 1), (_modifier.curResult, Step(0.1f)));
    }

    [Fact]
    public void A_curve_without_a_name_is_the_one_that_the_component_names()
    {
        UConfig.sharedInstance!.SetValue("Fading", new AnimationCurve(new Keyframe(0, 3), new Keyframe(1, 3)));
        SceneParts.Set(_modifier, "m_curveId", "Fading");
        Assert.True(_modifier.AddCustomCurve("", 1, 1));
        Assert.Equal(3, Step(0.1f));
    }
}
