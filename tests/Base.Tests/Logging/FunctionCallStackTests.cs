/*
 * Checks the shared stack of named regions through the text it dumps. A scope puts its region on
 * the stack when made and takes it off when disposed, and the dump lists what is still there.
 * Stack and switch-off flag are static, so Dispose resets both, or leftovers of one test would
 * show in the next.
 */
using System;
using System.Threading;
using Morvek.Base;

public sealed class FunctionCallStackTests : IDisposable
{
    static FunctionCallStack Stack => FunctionCallStack.sharedInstance;

    public FunctionCallStackTests() => TestHost.Get();

    public void Dispose()
    {
        Stack.Clear();
        FunctionCallStackScope._disabled = false;
    }

    [Fact]
    public void Dump_names_the_youngest_region_first()
    {
        using var socket = new FunctionCallStackScope(17, null, "net/socket", 1013);
        using var loader = new FunctionCallStackScope("ui/main", "ui/loader", 392);
        string dashes = new('-', 67);

        Assert.Equal("FunctionCallStack dump: ui/loader:(392)\n    [EXTRA]: ui/main\nnet/socket:(1013), id = 17\n\n", Stack.Dump(true));
        Assert.Equal(
            $"{dashes}\nFunctionCallStack dump:\n{dashes}\nui/loader:(392)\n    [EXTRA]:\n        ui/main\nnet/socket:(1013), id = 17\n{dashes}\n",
            Stack.Dump(false));
        Assert.True(Stack.HasAnyExtraInfo(out string? extra));
        Assert.Equal("ui/main", extra);
        // The predicate throws for a region other than 17, so this passes when the search starts
        // at the oldest region and stops at the first match.
        Assert.True(Stack.Exists(region => region.id == 17 ? true : throw new InvalidOperationException()));
    }

    /// <summary>
    /// The last line break in the first case yields one more, empty piece, hence the indented blank
    /// line at its end.
    /// </summary>
    [Theory]
    [InlineData("a\nb\n", "    [EXTRA]:\n        a\n        b\n        \n")]
    [InlineData("\na\nb", "    [EXTRA]: \na\nb\n")]
    public void Extra_text_is_split_unless_it_begins_with_a_line_break(string extra, string expected)
    {
        using var scope = new FunctionCallStackScope(extra, "f", 1);
        Assert.Equal($"FunctionCallStack dump: f:(1)\n{expected}\n", Stack.Dump(true));
    }

    [Fact]
    public void Region_that_ends_early_stays_and_remove_takes_it_out()
    {
        var outer = new FunctionCallStackScope(null, "outer", 1);
        var middle = new FunctionCallStackScope(null, "middle", 2);
        var inner = new FunctionCallStackScope(null, "inner", 3);
        Assert.True(middle.Remove());
        Assert.False(middle.Remove());
        // inner still lies above, so outer stays on the stack. The second Dispose of inner must
        // not take outer off in its place.
        outer.Dispose();
        inner.Dispose();
        inner.Dispose();

        Assert.Equal("FunctionCallStack dump: outer:(1)\n\n", Stack.Dump(true));
    }

    [Fact]
    public void Threads_do_not_strand_each_others_regions()
    {
        using var turn = new Barrier(2);
        void Run()
        {
            // With 300 rounds, one stranded region per round would pass the limit that the next
            // test reaches with 258.
            for (int i = 0; i < 300; i++)
            {
                using var scope = new FunctionCallStackScope(null, "f", i);
                // Both threads hold a region here and then dispose at about the same time.
                turn.SignalAndWait();
            }
        }
        var other = new Thread(Run);
        other.Start();
        Run();
        other.Join();

        Assert.Equal("", Stack.Dump(true));
        Assert.False(FunctionCallStackScope._disabled);
    }

    [Fact]
    public void Too_many_left_behind_switch_it_off()
    {
        for (int i = 0; i < 257; i++) _ = new FunctionCallStackScope(null, "f", i);
        var last = new FunctionCallStackScope(null, "f", 257);
        last.Dispose();

        Assert.Equal("", Stack.Dump(true));
        Assert.False(new FunctionCallStackScope(null, "f", 258).valid);
    }
}
