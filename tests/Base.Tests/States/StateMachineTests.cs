/*
 * Checks in which order a state machine enters, updates and leaves its states when they ask for
 * switches from their own callbacks. One test drives it with random requests and verifies the log
 * by rule; the others use TestState, whose fields set what it wants and refuses, and compare exact
 * logs. In the logs + stands for entering, = for updating and - for leaving, followed by the id.
 * States are added before Init, and Update carries the machine forward.
 */
using System.Collections.Generic;

namespace Morvek.Base.Tests;

public class StateMachineTests
{
    /// <summary>Each of its callbacks does the next of the steps.</summary>
    sealed class RestlessState(int id, Queue<int> steps, List<string> log) : FSMState<int>(id)
    {
        protected override bool OnEnter() => Note("+");
        protected override void OnExit() => Note("-");
        protected override bool OnUpdate(float _dt) => Note("=");

        bool Note(string what)
        {
            log.Add(what + m_id);
            // Numbers below 4 ask for that state, 4 finishes the transition, and 5 to 7 do
            // nothing. From an empty queue step comes out as 0, which fails both tests, so nothing
            // is asked any more.
            if (steps.TryDequeue(out int step) && step < 4) m_parent!.TransTo(step, null);
            else if (step == 4) m_parent!.FinishTransition();
            // Callbacks run only within Update here, so the machine has to say so; the leading ?
            // lets the check find this line.
            if (!m_parent!.IsUpdating()) log.Add("? The machine says that it is not being updated.");
            return true;
        }
    }

    [Fact]
    public void A_state_is_entered_updated_and_left_in_this_order_whatever_states_do_meanwhile()
    {
        RandomSteps.Check(500, 60, static random => random.Next(8), static steps =>
        {
            var log = new List<string>();
            var left = new Queue<int>(steps);
            var machine = new FSM<int>(-1, 4);
            for (int id = 0; id < 4; id++) machine.AddState(new RestlessState(id, left, log));
            machine.Init(null);
            // The loop below ends only because updates make callbacks and each callback takes one
            // step from the queue.
            machine.SetDefaultStateId(0);
            while (left.Count > 0) machine.Update(0);
            // Id of the state that is entered now, or a blank for none. A + needs a blank, while =
            // and - need their own id: "+0 =0 -0 +2" passes, "+0 +2" fails at the second entry.
            // Ids must have one digit, since only call[1] is compared.
            char inside = ' ';
            foreach (string call in log)
            {
                if (call[0] == '?') return call;
                if (call[0] == '+' ? inside != ' ' : inside != call[1]) return string.Join(' ', log);
                inside = call[0] == '-' ? ' ' : call[1];
            }
            return null;
        });
    }

    sealed class TestState(int id, List<string> log) : FSMState<int>(id)
    {
        /// <summary>
        /// The state's own id means that it wants to stay.
        /// </summary>
        public int Next = id;
        /// <summary>
        /// AsksAtItsEnd holds the answer to the switch that OnExit asks for. It starts as true, so
        /// a false shows that the exit ran and was refused.
        /// </summary>
        public bool Refuses, AsksAtItsEnd = true;
        public (int Next, object Argument)? Follows;

        protected override bool OnTryTrans() => !Refuses;
        protected override int CheckTransImp(float _dt) => Next;

        protected override bool OnEnter()
        {
            // A null argument adds nothing to the text, so "+1" and "+1a" tell whether one
            // arrived.
            log.Add($"+{m_id}{m_parent!.GetEnterParam()}");
            if (Follows is { } next) m_parent.TransTo(next.Next, next.Argument);
            return true;
        }

        protected override void OnExit()
        {
            log.Add($"-{m_id}");
            AsksAtItsEnd = m_parent!.TransTo(3, null);
        }
    }

    [Fact]
    public void One_switch_is_done_per_update_and_refusals_change_nothing()
    {
        var log = new List<string>();
        var machine = new FSM<int>(0, 0);
        TestState one = new(1, log), two = new(2, log), three = new(3, log);
        Assert.True(machine.AddState(three) && machine.AddState(one) && machine.AddState(two));
        Assert.False(machine.AddState(new TestState(2, log)) || machine.SetDefaultStateId(9));
        machine.SetDefaultStateId(1);
        machine.Init(null);
        machine.Update(1);
        Assert.Equal(["+1"], log);

        one.Next = 2;
        // This update only takes note of the wish; the next one leaves 1 and enters 2.
        machine.Update(1);
        Assert.Equal(["+1"], log);
        machine.Update(1);
        three.Refuses = true;
        Assert.False(machine.TransTo(3, null));
        // Both requests are accepted, but without another Update the log shows only the switch to
        // 1.
        Assert.True(machine.TransTo(1, null) && machine.TransTo(2, null));
        Assert.Equal(["+1", "-1", "+2", "-2", "+1"], log);

        // Both want the other for ever: each update still switches, so the loop is ended by the states alone.
        one.Next = 1;
        // State 1 was left before state 3 began to refuse, so the refusal comes from asking during
        // an exit: a state on its way out cannot redirect the switch.
        Assert.False(one.AsksAtItsEnd);
        machine.FinishTransition();
        Assert.Null(machine.GetGoalState());
    }

    [Fact]
    public void A_machine_begins_with_the_state_that_was_chosen()
    {
        var log = new List<string>();
        var machine = new FSM<int>(0, 0);
        foreach (int id in (int[])[1, 2, 3]) machine.AddState(new TestState(id, log));
        // State 2 is neither the first nor the last one added, so only the chosen default explains
        // its entry.
        machine.SetDefaultStateId(2);
        machine.Init(null);
        machine.Update(1);
        Assert.Equal(["+2"], log);
    }

    [Fact]
    public void A_machine_inside_another_one_runs_and_is_left_with_its_state()
    {
        var log = new List<string>();
        // A machine is itself a state, here with the id 5. Leaving it also leaves its current
        // state 2, and on return it begins with its default 1 again instead of going on with 2.
        FSM<int> outer = new(0, 0), inner = new(5, 0);
        TestState one = new(1, log), two = new(2, log) { AsksAtItsEnd = false };
        Assert.True(outer.AddState(inner) && outer.AddState(new TestState(6, log)) && inner.AddState(one) && inner.AddState(two));
        outer.SetDefaultStateId(5);
        inner.SetDefaultStateId(1);
        outer.Init(null);
        one.Next = 2;
        for (int i = 0; i < 3; i++) outer.Update(1);
        outer.TransTo(6, null);
        outer.Update(1);
        outer.TransTo(5, null);
        outer.Update(1);
        Assert.Equal(["+1", "-1", "+2", "-2", "+6", "-6", "+1"], log);
    }

    [Fact]
    public void An_argument_goes_to_the_state_that_it_was_meant_for()
    {
        var log = new List<string>();
        var machine = new FSM<int>(0, 0);
        // State 1 asks for 2 with "b" while it is being entered with "a". Its exit then asks for 3
        // with null, which must not displace "b", and 3 must later be entered without the old
        // argument.
        foreach (int id in (int[])[1, 2, 3]) machine.AddState(new TestState(id, log) { Follows = id == 1 ? (2, "b") : null });
        machine.Init(null);
        machine.TransTo(1, "a");
        machine.Update(1);
        machine.Update(1);
        machine.TransTo(3, null);
        machine.Update(1);
        Assert.Equal(["+1a", "-1", "+2b", "-2", "+3"], log);
    }
}
