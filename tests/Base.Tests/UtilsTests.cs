/*
 * Tests the general helpers of Utils and the ids made by AsyncID: finding types by name, access to
 * members by reflection, guarded calls, scopes that restore a value, small arithmetic, the clock,
 * threads and wait handles. Most helpers report failure by false, null or a fallback, so many
 * checks feed them bad input and expect no exception. Hooks, the random generator and the pausable
 * clock are static state in Utils, so a test that adds a hook or pauses the clock undoes it.
 */
using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
using Morvek.Base;

namespace Morvek.Tests;

public class UtilsTests
{
    class Target
    {
        const int Constant = 1;
        static float s_number = 1;
        protected int Property { get; set; } = 5;
        static DayOfWeek s_day;
        static string Join(string a, int b) => a + b;
        static string Tell(int a) => "whole " + a;
        static string Tell(string? a) => "text " + a;
        static string Tell(string a, int b) => "both " + a + b;
        int Twice(int a) => 2 * a;
    }

    /// <summary>
    /// Reflection on a derived type does not list the private members of its base, so lookups that
    /// start here have to climb to Target.
    /// </summary>
    sealed class Derived : Target;

    static readonly string s_target = typeof(Target).FullName!;

    /// <summary>
    /// Bars separate alternatives for both the type and the module, tried from left to right, so
    /// Utils wins over String. A star is a wildcard and case counts. An empty first alternative
    /// gives null even though a valid name follows, and a text with commas that is no type name
    /// gives null instead of an exception.
    /// </summary>
    [Theory]
    [InlineData("Morvek.Base.Utils", null, typeof(Utils))]
    [InlineData("System.String", null, typeof(string))]
    [InlineData("No.Such|Morvek.Base.Utils|System.String", null, typeof(Utils))]
    [InlineData("Morvek.Base.Async*D", "Morvek_Base", typeof(AsyncID))]
    [InlineData("morvek.base.async*d", "Morvek_Base", null)]
    [InlineData("Morvek.Base.Utils", "No.Such|Morvek_Base", typeof(Utils))]
    [InlineData("Morvek.Base.Utils", "Engine", null)]
    [InlineData("Engine.GameObject", "Engine", typeof(Engine.GameObject))]
    [InlineData("Engine.GameObject, Engine", null, typeof(Engine.GameObject))]
    [InlineData("Some.Type, Not.Loaded", null, null)]
    [InlineData("|Morvek.Base.Utils", null, null)]
    [InlineData("Morvek.Base.AsyncID*", null, typeof(AsyncID))]
    [InlineData("A text, no name, of a type", null, null)]
    [InlineData("", "Engine", null)]
    public void Finds_types_by_name(string type, string? module, Type? expected) => Assert.Equal(expected, Utils.FindType(type, module));

    [Fact]
    public void Finds_types_in_one_module()
    {
        // The assemblies are searched in turn: the first lacks the type, the second has it.
        Assert.Equal(typeof(Target), Utils.FindTypeInAssembly(s_target, typeof(Utils).Assembly, typeof(Target).Assembly));
        Assert.Equal(typeof(Target), Utils.FindTypeInAssembly("*UtilsTests+Tar*", typeof(Target).Assembly));
        Assert.Null(Utils.FindTypeInAssembly(s_target));
        Utils.FindTypeInAssemblyHook failing = (_, _) => throw new InvalidOperationException("the hook fails");
        Utils.FindTypeInAssemblyHook answering = (name, _) => (name == "Alias", typeof(Target));
        // The failing hook comes first, so the alias is found only if its exception does not stop
        // the next one. The event is static; both have to be removed again.
        Utils.findTypeInAssemblyHook += failing + answering;
        Assert.Equal(typeof(Target), Utils.FindTypeInAssembly("Alias"));
        Utils.findTypeInAssemblyHook -= failing;
        Utils.findTypeInAssemblyHook -= answering;
        Assert.Null(Utils.FindTypeInAssembly("Alias"));
    }

    [Fact]
    public void Random_numbers_stay_random_when_threads_draw_at_once()
    {
        Utils.SRand(1);
        // Unguarded use by several threads can ruin a generator's state; System.Random may then
        // return 0 for ever. The draws below would then show fewer than ten different numbers,
        // while a sound generator practically never misses one in 1000 draws.
        Parallel.For(0, 8, static _ =>
        {
            for (int i = 0; i < 200_000; i++) Utils.Rand(10);
        });
        var drawn = new HashSet<int>();
        for (int i = 0; i < 1000; i++) drawn.Add(Utils.Rand(10));
        Assert.Equal(10, drawn.Count);
    }

    [Fact]
    public void Reaches_members_by_name()
    {
        using var silence = new Utils.DisableRflxErrorScope(true);
        using var more = new Utils.DisableRflxErrorScope(true);
        Assert.True(Utils.RflxSetValue(s_target, "s_number", "2.5"));
        Assert.Equal(2.5f, Utils.RflxGetValue(typeof(Target), "s_number"));
        // A constant cannot be written and x is no number; both come back as false.
        Assert.False(Utils.RflxSetValue(typeof(Target), "Constant", 2) || Utils.RflxSetValue(typeof(Target), "s_number", "x"));
        var owner = new Derived();
        // Without a type the search starts from the type of the owner.
        Assert.True(Utils.RflxSetValue(null, "Property", 7, owner));
        Assert.Equal(7, Utils.RflxGetValue(null, "Property", owner));
        Assert.Equal("a1", Utils.RflxStaticCall(typeof(Derived), "Join", ["a", 1]));
        Assert.Equal(6, Utils.RflxCall(owner, "Twice", [3]));
        // ReferenceEquals would return false for two boxed numbers, so null shows that static
        // members of System.Object are not reached.
        Assert.Null(Utils.RflxStaticCall(typeof(Derived), "ReferenceEquals", [1, 2]));
        Assert.Null(Utils.RflxGetValue("No.Such", "member"));
        // The overload is picked by the number and types of the arguments; three arguments fit
        // none and give null.
        Assert.Equal(
            ["whole 1", "text a", "both a1", null],
            Array.ConvertAll<object[], object?>([[1], ["a"], ["a", 1], [1, 2, 3]], given => Utils.RflxStaticCall(s_target, "Tell", given)));
        foreach (object day in (object[])["friday", 5])
        {
            // Monday is written first so that Friday from the previous round cannot pass for a
            // success. Names are read without regard to case, and 5 is Friday's number.
            Assert.True(Utils.RflxSetValue(s_target, "s_day", DayOfWeek.Monday) && Utils.RflxSetValue(s_target, "s_day", day));
            Assert.Equal(DayOfWeek.Friday, Utils.RflxGetValue(s_target, "s_day"));
        }
        Assert.False(Utils.RflxSetValue(s_target, "s_day", "someday"));
    }

    [Fact]
    public void Guarded_calls_keep_failures_inside()
    {
        Utils.PCall(null);
        Utils.PCall((_, _) => throw new InvalidOperationException("the callback fails"), 1, "a", "@Group");
        Assert.Equal(7, Utils.PRCall((Func<int>?)null, 7));
        // The division by zero throws inside the guard, so the fallback 7 comes back; the next
        // call divides 6 by 2 and returns 3.
        Assert.Equal(7, Utils.PRCall((a, b) => a / b, 1, 0, 7));
        Assert.Equal(3, Utils.PRCall((a, b) => a / b, 6, 2, 7));
    }

    [Fact]
    public void Scopes_put_the_old_value_back()
    {
        int value = 2;
        var scope = new Utils.ScopedRevert<int>(5, () => value, v => value = v);
        Assert.Equal(5, value);
        scope.Dispose();
        Assert.Equal(2, value);
        value = 3;
        // A second Dispose does nothing; otherwise the remembered 2 would overwrite the 3.
        scope.Dispose();
        Assert.Equal(3, value);
        string? text = null;
        // An old value of null is not written back, so the text stays at new. The setter in the
        // next scope throws, which must not escape either.
        using (new Utils.ScopedRevert<string?>("new", () => text, v => text = v)) { }
        using (new Utils.ScopedRevert<string?>("newer", () => text, _ => throw new InvalidOperationException())) { }
        Assert.Equal("new", text);
    }

    [Fact]
    public void Small_operations()
    {
        List<int> list = [1, 2];
        Assert.False(Utils.Swap(list, 1, 1) || Utils.Swap(list, 0, 2) || Utils.Swap(list, -1, 0));
        Assert.True(Utils.Swap(list, 0, 1) && list[0] == 2);
        // By default the first character takes the lowest byte, with true the highest. Missing
        // characters leave zeros, so AB becomes 0x41420000.
        Assert.Equal((0x46464952, 0x52494646, 0x41420000, 0), (Utils.FourCC("RIFF"), Utils.FourCC("RIFF", true), Utils.FourCC("AB", true), Utils.FourCC("")));
        // Sizes go up to the next power of two, 3 to 4 and 1025 to 2048; a power of two stays and
        // negative sizes give 0.
        Assert.Equal((0, 1, 4, 1024, 2048, 0),
            (Utils.AlignToBlock(0), Utils.AlignToBlock(1), Utils.AlignToBlock(3), Utils.AlignToBlock(1024), Utils.AlignToBlock(1025), Utils.AlignToBlock(-5)));
        Assert.True(Utils.IsBlockAligned(64) && !Utils.IsBlockAligned(0) && !Utils.IsBlockAligned(65));
    }

    [Fact]
    public void The_clock_stands_while_paused()
    {
        var host = TestHost.Get();
        long before = Utils.GetSystemTicksMS64();
        host.Step(0.5);
        Assert.True(Utils.PauseGlobalTimer() && !Utils.PauseGlobalTimer());
        host.Step(10);
        Assert.True(Utils.ResumeGlobalTimer() && !Utils.ResumeGlobalTimer());
        host.Step(0.25);
        // The 500 and 250 ms count and the 10 seconds in the pause do not: 750, with 1 ms of play
        // for rounding.
        Assert.InRange(Utils.GetSystemTicksMS64() - before, 749, 751);
        Assert.Equal((1500, 0, 1.5f), (Utils.TimeSecToMS(1.5f), Utils.TimeSecToMS(-0.0005f), Utils.TimeMSToSec(1500)));
        Assert.Equal(new DateTime(1970, 1, 1, 0, 0, 1, DateTimeKind.Utc), Utils.UnixTimeMSToDateTime(1000).ToUniversalTime());
    }

    [Fact]
    public async Task Only_the_main_thread_is_the_main_thread()
    {
        TestHost.Get();
        Assert.True(Utils.SaveMainThreadId() && Utils.TryGetMainThreadId(out int id) && id == Environment.CurrentManagedThreadId);
        // Task.Run asks from a pool thread, where the check has to say no.
        Assert.Equal((false, 1), await Task.Run(() => (Utils.CheckForMainThread(), Utils.GetMainThreadId()), TestContext.Current.CancellationToken));
    }

    [Fact]
    public void Waits_for_handles()
    {
        using var handle = new ManualResetEvent(false);
        // No handle counts as nothing to wait for.
        Assert.True(Utils.HandleWaitOne(null));
        Assert.False(Utils.HandleWaitOne(handle, 0) || Utils.HandleWaitOne(handle, 20));
        handle.Set();
        Assert.True(Utils.HandleWaitOne(handle));
    }

    [Fact]
    public void Async_ids_tell_their_subsystem()
    {
        ID64 first = AsyncID.GenID(200), second = AsyncID.GenID(0);
        Assert.Equal((200, 0), (AsyncID.GetSubsystemID(first), AsyncID.GetSubsystemID(second)));
        // The top byte holds the subsystem and the lower 56 bits a counter that both share. The
        // second id has subsystem 0, so its whole value is the counter, one above the first.
        Assert.Equal((first.Value & 0xFF_FFFF_FFFF_FFFF) + 1, second.Value);
        byte number = AsyncID.AllocSubsystemID();
        Assert.Equal(number + 1, AsyncID.AllocSubsystemID());
    }
}
