/*
 * Checks closures that store a delegate with its context values and pass them on at Invoke. Init
 * rebinds an existing closure in place and returns it for chaining, while Create makes a new one.
 * Arguments given to Invoke come before the stored context. A closure converts to bool to tell
 * whether it has a target.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base.Tests.Closures;

public class ClosureTests
{
    [Fact]
    public void Target_gets_its_context_in_order()
    {
        FuncClosure<string> closure = default;
        Assert.Null(closure.Invoke());
        // A reference, a long, an enum and a float must each reach the target with their own type
        // and value.
        Assert.Equal("a 2 Friday 1.5",
            FuncClosure<string>.Init(ref closure, static (a, b, c, d) => $"{a} {b} {c} {d}", "a", 2L, DayOfWeek.Friday, 1.5f).Invoke());
        // Rebinding the same variable with one value must leave nothing of the four bound before.
        Assert.Equal("x", FuncClosure<string>.Init(ref closure, static text => text, "x").Invoke());
        closure.Reset();
        Assert.Null(closure.Invoke());
    }

    [Fact]
    public void Callers_argument_comes_first()
    {
        var closure = FuncClosure<List<string>, bool>.Create(static (list, text, number) =>
        {
            list.Add(text + number);
            return true;
        }, "n", 5);
        var seen = new List<string>();
        Assert.True(closure && closure.Invoke(seen));
        // VInvoke runs the target as well but drops the result, hence the second "n5".
        closure.VInvoke(seen);
        Assert.Equal(["n5", "n5"], seen);
        Assert.False(FuncClosure<List<string>, bool>.Empty || FuncClosure<List<string>, bool>.Empty.Invoke(seen));
    }

    [Fact]
    public void Action_gives_the_default_result()
    {
        var seen = new List<string>();
        FuncClosure<bool> closure = default;
        Action<List<string>, string> add = static (list, text) => list.Add(text);
        // An Action has no result to give, so a closure of bool answers false after running it.
        Assert.False(FuncClosure<bool>.Init(ref closure, add, seen, "x").Invoke());
        Assert.Equal(["x"], seen);
    }

    [Fact]
    public void Actions_keep_their_context_too()
    {
        var seen = new List<string>();
        ActionClosure closure = ActionClosure.Create(static (list, number) => list.Add($"{number}"), seen, 7);
        ActionClosure<int> asked = ActionClosure<int>.Create(static (number, list, text) => list.Add(text + number), seen, "n");
        closure.Invoke();
        asked.Invoke(5);
        ActionClosure<int>.Create(number => seen.Add($"{number}")).Invoke(1);
        ActionClosure.Create(() => seen.Add("end")).Invoke();
        Assert.True(closure && asked);
        Assert.Equal(["7", "n5", "1", "end"], seen);
        asked.Reset();
        // Invoking a reset or empty closure is a silent no-op, which the final count of 4
        // confirms.
        asked.Invoke(6);
        ActionClosure.Empty.Invoke();
        Assert.False(asked || ActionClosure.Empty || ActionClosure.Create(null));
        Assert.Equal(4, seen.Count);
    }

    [Fact]
    public void Recycled_context_arrives_as_none()
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Default);
        FuncClosure<bool> closure = default;
        FuncClosure<bool>.Init(ref closure, static held => held != null, set);
        Assert.True(closure.Invoke());
        // The closure still holds its target, but the recycled Dataset now reaches it as null
        // instead of as an object someone else may have taken from the pool.
        set.Dispose();
        Assert.False(closure.Invoke());
    }

    [Fact]
    public void Missing_or_foreign_target_throws()
    {
        FuncClosure<string, bool> closure = default;
        // Binding null explicitly differs from an unbound closure: both convert to false, but this
        // one throws when invoked.
        FuncClosure<string, bool>.Init(ref closure, (Func<string, bool>?)null);
        Assert.False(closure);
        Assert.Throws<NullReferenceException>(() => closure.Invoke("x"));
        var foreign = new Closure { _delegate = (Action<int>)(_ => { }), _0 = SValue.Ctor(2.75f) };
        // Reading the float 2.75 as an int converts it and cuts off the fraction.
        Assert.Equal(2, foreign.ctx_0<int>());
        Assert.Throws<NullReferenceException>(() => foreign.Invoke<string>());
    }

    [Fact]
    public void Binding_and_calling_allocate_nothing()
    {
        Func<string, ID64, bool> target = static (text, id) => text.Length == id.Value;
        FuncClosure<bool> closure = default;
        // One call before measuring keeps first-use costs out of the count. The target is also
        // created once, outside the loop, so a boxed ID64 or a new delegate inside Init would show
        // up.
        FuncClosure<bool>.Init(ref closure, target, "abc", new ID64(3)).Invoke();
        long before = GC.GetAllocatedBytesForCurrentThread();
        bool all = true;
        for (int i = 0; i < 100; i++) all &= FuncClosure<bool>.Init(ref closure, target, "abc", new ID64(3)).Invoke();
        Assert.Equal((true, 0), (all, GC.GetAllocatedBytesForCurrentThread() - before));
    }
}
