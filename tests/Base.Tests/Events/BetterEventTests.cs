/*
 * Tests BetterEvent, an event whose listeners may add, remove or replace listeners while it is
 * being raised. Listener builds callbacks that write their name and argument into a shared list,
 * and Raise returns that list as text, so expected strings such as "a1 b1" show the exact order of
 * calls. The event is a value whose list is created by the first listener, which decides what
 * copies of it share. The last tests cover a component that uses such an event and callback
 * objects that own a delegate.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Events;

public class BetterEventTests
{
    BetterEvent<string> _event;
    readonly List<string> _calls = [];

    /// <summary>
    /// The call is recorded before act runs, so the order stays readable even if act raises the
    /// event again or throws.
    /// </summary>
    Action<string> Listener(string name, Action? act = null) => argument =>
    {
        _calls.Add(name + argument);
        act?.Invoke();
    };

    /// <summary>
    /// Clears the record first. A nested pass calls Invoke on the event directly and so adds to the
    /// same record.
    /// </summary>
    string Raise(string argument)
    {
        _calls.Clear();
        _event.Invoke(argument);
        return string.Join(" ", _calls);
    }

    [Fact]
    public void Without_listeners_nothing_happens()
    {
        _event.Invoke("1");
        // Adding null creates no list, and neither does combining with an empty event, so
        // GetInvocationList stays null.
        _event += null;
        Assert.True(!_event && _event.count == 0 && _event.GetInvocationList() == null);
        _event.Combine(default);
        Assert.Null(_event.GetInvocationList());
    }

    [Fact]
    public void Listeners_added_meanwhile_are_called_by_the_next_pass()
    {
        Action<string> d = Listener("d");
        bool added = false;
        _event += Listener("a", () =>
        {
            // Stops the recursion, since the nested pass calls this listener again.
            if (added) return;
            added = true;
            _event += d;
            _event.Invoke("2");
        });
        _event += Listener("b");
        // The outer pass was started with a and b, so it ends with b1 and leaves out d. The nested
        // pass starts after d was added and calls all three.
        Assert.Equal("a1 a2 b2 d2 b1", Raise("1"));
        Assert.Equal("a3 b3 d3", Raise("3"));
    }

    [Fact]
    public void Listeners_removed_meanwhile_are_not_called()
    {
        Action<string> a = Listener("a"), c = Listener("c"), remover = null!;
        remover = Listener("r", () =>
        {
            _event -= c;
            _event -= remover;
            _event -= a;
        });
        foreach (var listener in new[] { a, remover, Listener("b"), c, a, c, Listener("d") }) _event += listener;
        // While a pass runs, one removal takes out every entry of that listener: both c entries
        // and the a still to come are skipped. Just b and d remain.
        Assert.Equal("a1 r1 b1 d1", Raise("1"));
        Assert.Equal(2, _event.count);
        Assert.Equal("b2 d2", Raise("2"));
    }

    [Fact]
    public void Outside_a_pass_one_entry_is_removed()
    {
        Action<string> a = Listener("a");
        _event += a;
        _event += a;
        // Outside a pass, a removal takes out a single entry, so one of the two stays.
        _event -= a;
        Assert.Equal("a1", Raise("1"));
        _event -= a;
        // The emptied list is kept, so it has a count of 0 and isn't null as before the first
        // listener.
        Assert.True(!_event && _event.GetInvocationList() is { Count: 0 });
    }

    [Fact]
    public void A_listener_added_and_removed_in_one_pass_leaves_nothing()
    {
        Action<string> late = Listener("late");
        _event += Listener("a", () =>
        {
            _event += late;
            _event -= late;
        });
        Assert.Equal("a1", Raise("1"));
        Assert.Equal(1, _event.count);
    }

    [Fact]
    public void Failing_listeners_are_logged_and_stop_nothing()
    {
        using var log = new LogNotes();
        _event += Listener("a", () => throw new InvalidOperationException("a listener fails"));
        _event += Listener("b");
        // An exception is written to the log and the pass goes on with the next listener.
        Assert.Equal("a1 b1", Raise("1"));
        Assert.Contains("System.InvalidOperationException: a listener fails", log.Messages);
    }

    [Fact]
    public void Reset_inside_a_pass_leaves_the_event_usable()
    {
        Action<string> next = Listener("next");
        // Set gives the event a new list while the running pass finishes the old one, so b is
        // still called once.
        _event += Listener("a", () => _event.Set(next));
        _event += Listener("b");
        Assert.Equal("a1 b1", Raise("1"));
        Assert.Equal("next2", Raise("2"));
        _event -= next;
        Assert.Equal(0, _event.count);
    }

    [Fact]
    public void Copies_share_a_list_once_it_exists()
    {
        // Taken before a list exists, so this copy never sees later listeners; the copy taken
        // after the first one shares the list and counts 2.
        BetterEvent<string> early = _event;
        _event += Listener("a");
        BetterEvent<string> late = _event;
        _event += Listener("b");
        Assert.Equal((0, 2), (early.count, late.count));
        // Set replaces the list of this copy alone, and late keeps its two listeners.
        _event.Set(Listener("c"));
        Assert.Equal((2, 1), (late.count, _event.count));
        _event.Combine(late);
        // Combining with itself must stop at the length it had at the start: c, a, b become six
        // entries, not an endless list.
        _event.Combine(_event);
        Assert.Equal("c1 a1 b1 c1 a1 b1", Raise("1"));
    }

    [Fact]
    public void Other_argument_counts()
    {
        string calls = "";
        BetterEvent none = default;
        none += () => calls += "none ";
        none.Invoke();
        BetterEvent<int, string, bool, char> four = default;
        four += (a, b, c, d) => calls += $"{a}{b}{c}{d}";
        four.Invoke(1, "b", true, 'd');
        Assert.Equal("none 1bTrued", calls);
    }

    [Fact]
    public void Listeners_of_a_component_may_leave_while_they_are_called()
    {
        TestHost.Get();
        var component = new GameObject("invoker").AddComponent<BehaviourCallback_RepeatingInvoker>();
        Action<GameObject> once = null!;
        once = _ =>
        {
            _calls.Add("once");
            // The listener leaves during its own call, and the one behind it must not be skipped
            // in that pass.
            component.onInvoke -= once;
        };
        component.onInvoke += once;
        component.onInvoke += _ => _calls.Add("always");
        component.Invoke();
        component.Invoke();
        Assert.Equal(["once", "always", "always"], _calls);
        EngineObject.DestroyImmediate(component.gameObject);
    }

    /// <summary>
    /// A callback object whose delegate leads to OnInvoke, and whose Dispose leads to OnDispose.
    /// </summary>
    sealed class Recorder : TActionWrapper<int, string>
    {
        public string Seen = "";
        protected override void OnInvoke(int arg1, string arg2) => Seen += arg1 + arg2;
        protected override void OnDispose() => Seen = "";
    }

    [Fact]
    public void Callback_objects_keep_their_delegate()
    {
        var callback = new Recorder();
        Action<int, string> function = callback.function;
        function(1, "a");
        Assert.Equal("1a", callback.Seen);
        callback.Dispose();
        Assert.Equal("", callback.Seen);
        // The delegate is the same instance before and after Dispose, so a reference kept
        // elsewhere still equals it.
        Assert.Same(function, callback.function);
    }
}
