/*
 * Puts action components on a scene object and checks which of their events fire, how often and in
 * what order. SceneParts adds a component with its fields given as name and value pairs; an
 * appearance, a host step or a direct call then sets it off. Events append to one string that is
 * compared at the end, while the rotator tests read the transform.
 */
using System;
using System.Collections.Generic;
using Engine;
using GOActions;
using GOData;

namespace PlumeGame.Tests.Kit;

public sealed class ActionTests : IDisposable
{
    readonly SceneParts _scene = new();
    string _called = "";

    public void Dispose() => _scene.Dispose();

    EngineEvent Notes(string name) => SceneParts.Calls(() => _called += name);

    [Theory]
    [InlineData(2, "xx"), InlineData(0, ""), InlineData(-1, "xxx")]
    public void An_action_runs_each_time_its_object_appears_as_often_as_it_may(int times, string expected)
    {
        // Three appearances meet the limit: 2 allows the first two, 0 allows none, and -1 lets all
        // three through.
        _scene.Add<GOA_ActiveCall>(("m_repeatTimes", times), ("m_action", Notes("x")));
        for (int i = 0; i < 3; i++) _scene.Appear();
        Assert.Equal(expected, _called);
    }

    [Theory]
    [InlineData("", false, "no"), InlineData("", true, "yes"), InlineData("any", false, "yes")]
    public void A_value_decides_between_two_actions(string text, bool reverse, string expected)
    {
        _scene.Add<GOA_ActiveCallIf>(
            ("m_testableValueSource", _scene.Add<GOD_String>(("m_string", text))), ("m_reverse", reverse), ("m_then", Notes("yes")), ("m_else", Notes("no")));
        _scene.Appear();
        Assert.Equal(expected, _called);
    }

    [Theory]
    [InlineData("a", "", "A:a "), InlineData("b", "", "B:b D: "), InlineData("c", "", "D: "), InlineData("c", "c", "")]
    public void A_text_chooses_among_cases_and_the_last_one_without_a_label_stands_for_the_rest(string text, string lastLabel, string expected)
    {
        // Without withBreak the search goes on after a match: "b" calls B and then the last case
        // too.
        GOA_SwitchCall.Case Case(string label, string name, bool withBreak) =>
            new() { label = label, ignoreCase = true, withBreak = withBreak, action = SceneParts.CallsWithText(got => _called += $"{name}:{got} ") };
        // The text arrives in capitals and the labels are small, so a match depends on ignoreCase.
        // The event gets the label, not the text: "A" is noted as "A:a ".
        _scene.Add<GOA_SwitchCall>(("m_testableValueSource", _scene.Add<GOD_String>(("m_string", text.ToUpperInvariant()))),
            ("m_caseList", new List<GOA_SwitchCall.Case> { Case("a", "A", true), Case("b", "B", false), Case(lastLabel, "D", true) }));
        _scene.Appear();
        Assert.Equal(expected, _called);
    }

    [Theory]
    [InlineData("x", "yes"), InlineData("y", "no"), InlineData("z", "no")]
    public void And_binds_tighter_than_or(string text, string expected)
    {
        // Here op joins a value to the next one, and without it the link is an and: X or (y and
        // z). The row "x" decides, since (X or y) and z would refuse it.
        GOA_StringBatchCompareCall.Value[] values =
            [new() { value = "X", op = GOA_StringBatchCompareCall.LogicalOP.OR }, new() { value = "y" }, new() { value = "z" }];
        _scene.Add<GOA_StringBatchCompareCall2>(("m_values", values), ("m_targetMethod", Notes("yes")), ("m_else", Notes("no"))).Call(text);
        Assert.Equal(expected, _called);
    }

    [Fact]
    public void A_delayed_call_comes_once_until_its_object_was_in_the_pool()
    {
        var delay = _scene.Add<GOA_DelayCall>(("m_delayInMS", 500), ("m_oneShot", true));
        var done = new ZUVovadar.EngineEvent_Object();
        done.AddListener(_ => _called += "x");
        SceneParts.Set(delay, "onTimerComplete", done);

        _scene.Appear();
        _scene.Host.Step(0.3);
        Assert.Equal("", _called);
        // Appearing again starts the 500 ms anew: at the next check 0.6 s have passed since the
        // first appearance, but 0.3 s since this one.
        _scene.Appear();
        _scene.Host.Step(0.3);
        Assert.Equal("", _called);
        for (int i = 0; i < 4; i++) _scene.Host.Step(0.3);
        _scene.Appear();
        for (int i = 0; i < 4; i++) _scene.Host.Step(0.3);
        Assert.Equal("x", _called);

        // The one shot is spent by now; going back to the pool makes it available again.
        delay.OnDespawned();
        _scene.Appear();
        for (int i = 0; i < 4; i++) _scene.Host.Step(0.3);
        Assert.Equal("xx", _called);
    }

    /// <summary>
    /// 350 to 10 is 20 degrees upwards, and 40 per second cover 10 of them in a quarter second,
    /// which ends at 0. From 10, a target of 200 is nearer downwards (170 against 190), so 90
    /// degrees lead to -80, that is 280. At exactly 180 apart the turn goes upwards, to 100.
    /// </summary>
    [Theory]
    [InlineData(350, 10, 0), InlineData(10, 190, 100), InlineData(10, 200, 280)]
    public void A_rotator_turns_the_shorter_way_and_rests_at_its_target(float from, float to, float afterQuarter)
    {
        _scene.Object.transform.localEulerAngles = new Vector3(0, from, 0);
        var rotator = _scene.Add<GOA_AxisRotator>(("m_axis", GOA_AxisRotator.Axis.Y), ("m_localSpace", true));
        rotator.enabled = false;
        _scene.Appear();
        rotator.SetTargetAngle(to, from == 350 ? 40 : 360);
        _scene.Host.Step(0.25);
        // The remainder brings the difference into -180 to 180, so that 359.999 and 0 count as the
        // same angle.
        Assert.Equal(0, MathF.IEEERemainder(_scene.Object.transform.localEulerAngles.y - afterQuarter, 360), 2);
        for (int i = 0; i < 4; i++) _scene.Host.Step(0.25);
        Assert.Equal(0, MathF.IEEERemainder(_scene.Object.transform.localEulerAngles.y - to, 360), 2);
        Assert.False(rotator.enabled);

        // From where somebody else has put it meanwhile.
        _scene.Object.transform.localEulerAngles = new Vector3(0, 100, 0);
        // 100 degrees plus a quarter of 100 per second is 125; a start from a remembered target of
        // 10 would give 35.
        rotator.SetTargetAngle(150, 100);
        _scene.Host.Step(0.25);
        Assert.Equal(125, _scene.Object.transform.localEulerAngles.y, 2);
    }

    [Theory]
    [InlineData(GOA_AxisRotator.Axis.X, 0, 1, 0), InlineData(GOA_AxisRotator.Axis.X, 0, -1, -1)]
    [InlineData(GOA_AxisRotator.Axis.Y, 1, 0, 0), InlineData(GOA_AxisRotator.Axis.Y, 0, 0, 1), InlineData(GOA_AxisRotator.Axis.Y, 1, 0, -1)]
    [InlineData(GOA_AxisRotator.Axis.Z, 0, 1, 0), InlineData(GOA_AxisRotator.Axis.Z, -1, 1, 0)]
    public void What_moves_turns_its_bow_ahead_and_keeps_its_heading_where_it_stops(GOA_AxisRotator.Axis axis, float x, float y, float z)
    {
        _scene.Add<GOA_AxisRotator>(("m_axis", axis), ("m_followMovement", true), ("m_speedInDegree", 3600f));
        _scene.Appear();
        _scene.Host.Step(0.1);
        Vector3 way = new Vector3(x, y, z).normalized;
        for (int i = 0; i < 12; i++)
        {
            // Four steps move and eight rest, so the check below reads a heading that has
            // outlasted the movement.
            if (i < 4) _scene.Object.transform.position += way;
            _scene.Host.Step(0.1);
        }
        // About X the bow is the forward axis, about Y and Z it is the right one.
        Vector3 bow = axis == GOA_AxisRotator.Axis.X ? _scene.Object.transform.forward : _scene.Object.transform.right;
        Assert.True((bow - way).magnitude < 0.01f, $"{bow}");
    }
}
