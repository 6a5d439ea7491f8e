using Engine;
using Morvek.Core;
using Morvek.Tests;

namespace NativeLua.Tests;

public sealed class LuaBehaviourTests : ScriptFixture
{
    static readonly LuaDLL.lua_CFunction s_destroy = static L =>
    {
        EngineObject.DestroyImmediate((EngineObject)LuaTinker.lua_toobject(L, 1)!);
        return 0;
    };

    static readonly LuaDLL.lua_CFunction s_restart = static _ =>
    {
        LuaTasker.Uninitialize();
        LuaTasker.Initialize();
        return 0;
    };

    readonly TestObjects _objects = new();

    public override void Dispose()
    {
        _objects.Dispose();
        base.Dispose();
    }

    LuaBehaviour Add(string script, string file = "part.lua")
    {
        Write("LuaRoot/" + file, script);
        GameObject made = _objects.Add();
        made.SetActive(false);
        var component = made.AddComponent<LuaBehaviour>();
        component.m_sourcePath = file;
        made.SetActive(true);
        return component;
    }

    string Step(int frames = 1)
    {
        for (int i = 0; i < frames; i++) _objects.Host.Step(0.1);
        return TakeNotes();
    }

    [Fact]
    public void The_script_lives_as_the_component_does()
    {
        LuaBehaviour part = Add("""
            assert(this == _ENV[0] and transform and gameObject)
            count = 0
            for _, name in ipairs {'Awake', 'Start', 'OnEnable', 'OnDisable', 'OnDestroy', '_Count'} do
                _ENV[name] = function() note(name) end
            end
            function Update() count = count + 1 note(count) end
            function Add(a, b) note(a + b) end
            """);
        Assert.Equal("Awake|OnEnable", TakeNotes());
        Assert.Equal("Start|1|2", Step(2));
        part.enabled = false;
        Assert.Equal("OnDisable", Step());
        part.enabled = true;
        part.Call("_Count");
        part.Call(LuaBehaviour.FunctionIndex._Count);
        part.Call("Add", 2, 0.5);
        part.Call("Missing");
        Assert.Equal("OnEnable|_Count|2.5|3", Step());
        Assert.Equal(14, part.GetMethods()!.Length);
        Assert.Equal("Add", part.GetMethods()![0].Key);
        EngineObject.DestroyImmediate(part.gameObject);
        Assert.Equal("OnDisable|OnDestroy", Step());
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Components_of_one_script_have_variables_of_their_own()
    {
        const string Script = "local place = transform function Set(v) value = v end function Update() note(value, place == transform) end";
        LuaBehaviour first = Add(Script), second = Add(Script);
        first.Call("Set", 1);
        second.Call("Set", 2);
        Assert.Equal("1 true|2 true", Step());
        Assert.Equal("nil", Eval("value"));
    }

    [Fact]
    public void A_script_that_moves_its_object_allocates_nothing()
    {
        Eval("LuaTinker.DefineClass('Engine.Time'):sprop('deltaTime')");
        Eval("LuaTinker.DefineClass('Engine.Vector3'):field('x') and LuaTinker.DefineClass('Engine.Transform'):prop('localPosition')");
        LuaBehaviour part = Add("""
            local place = transform.localPosition
            function Update() place.x = place.x + 1 + Engine.Time.deltaTime * 0 transform.localPosition = place end
            """);
        for (int i = 0; i < 10; i++) part.Call(LuaBehaviour.FunctionIndex.Update);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) part.Call(LuaBehaviour.FunctionIndex.Update);
        Assert.Equal((before, 110), (GC.GetAllocatedBytesForCurrentThread(), part.transform.localPosition.x));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_script_that_names_none_of_its_variables_outlives_the_collector()
    {
        Add("local say = note function Update() say('on') end");
        Eval("collectgarbage()");
        Assert.Equal("on", Step());
    }

    [Theory]
    [InlineData("WaitForFrames(1)", 1)]
    [InlineData("WaitForFrames(2)", 2)]
    [InlineData("WaitForEndOfFrame()", 1)]
    [InlineData("WaitForSeconds(0.25)", 3)]
    [InlineData("WaitForSeconds(-9) WaitForSeconds(0.25)", 4)]
    [InlineData("WaitForFrames(-9) WaitForFrames(2)", 3)]
    [InlineData("WaitForSeconds('soon')", 0)]
    [InlineData("StopCoroutine(0) StopCoroutine(-7) coroutine.yield()", 1)]
    public void A_routine_goes_on_when_its_wait_is_over(string wait, int steps)
    {
        Add($"StartCoroutine(function() note('begins') {wait} note('goes on') end)");
        if (steps > 0)
        {
            Assert.Equal("begins", Step(steps - 1));
            Assert.Equal("goes on", Step());
        }
        else Assert.Equal("begins|goes on", TakeNotes());
        Assert.Equal("", Step(2));
    }

    [Fact]
    public void Routines_are_stopped_by_others_and_by_themselves()
    {
        Add("""
            local function loop(name, act)
                return StartCoroutine(function() for i = 1, 9 do note(name .. i) act(i) collectgarbage() WaitForFrames(1) end end)
            end
            local first = loop('a', function() end)
            local second = loop('b', function(i) if i == 2 then StopCoroutine(first) end end)
            loop('c', function(i) if i == 4 then StopAllCoroutines() end end)
            note(second - first, StartCoroutine(5))
            """);
        Assert.Equal("a1|b1|c1|1 0", TakeNotes());
        Assert.Equal("StartCoroutine: arg is not a function", Assert.Single(TakeErrors()));
        Assert.Equal("a2|b2|c2", Step());
        Assert.Equal("b3|c3|b4|c4", Step(4));
    }

    [Fact]
    public void A_failure_is_reported_and_harms_no_other()
    {
        LuaBehaviour broken = Add("function Update() note('never') end error('at once')", "broken.lua"), faulty = Add("function (", "faulty.lua");
        Assert.Contains(TakeErrors(), error => error.Contains("broken.lua:1: at once") && error.Contains("traceback"));
        Assert.Null(broken.GetMethods());
        Assert.Null(faulty.GetMethods());
        Add("""
            function Update() note('updated') local nothing = nil; nothing() end
            StartCoroutine(function() WaitForFrames(1) error('later') end)
            StartCoroutine(function() WaitForFrames(2) note('the other') end)
            """);
        Assert.Equal("updated|updated|the other", Step(2));
        string[] errors = TakeErrors();
        Assert.Equal(2, errors.Length);
        Assert.Contains(errors, error => error.Contains("part.lua:2: later") && error.Contains("traceback"));
    }

    [Fact]
    public void Each_failure_of_a_component_is_told_once_with_its_place()
    {
        Eval("LuaTinker.DefineClass('Engine.Transform'):prop('localPosition')");
        const string Script = "function Update()\ntransform.localScale = transform.localPosition\nnote('runs on') error('each time') end";
        LuaBehaviour first = Add(Script);
        Add(Script);
        Assert.Equal("runs on|runs on|runs on|runs on", Step(2));
        string[] errors = TakeErrors();
        Assert.Equal(4, errors.Length);
        Assert.Equal("part.lua:2: Engine.Transform has no 'localScale'; name it in Types.lua", errors[0]);
        first.Reload();
        Step();
        Assert.Equal(2, TakeErrors().Length);
    }

    [Fact]
    public void A_component_whose_script_does_not_end_is_closed()
    {
        LuaDLL.SetPatience(0);
        try
        {
            Add("function Update() note('begins') while true do pcall(function() while true do end end) end end");
            Assert.Equal("begins", Step(3));
        }
        finally
        {
            LuaDLL.SetPatience(5);
        }
        Assert.Contains("part.lua:1: the script does not end, and was stopped", Assert.Single(TakeErrors()));
    }

    [Fact]
    public void A_routine_waits_on_when_it_has_destroyed_its_component()
    {
        LuaTasker.RegisterHostFunction("destroy", s_destroy);
        Add("StartCoroutine(function() WaitForFrames(1) destroy(this) note('destroyed') WaitForFrames(1) note('never') end)");
        Assert.Equal("destroyed", Step(3));
    }

    /// <summary>A routine on the old state would be gone with it, and the next frame would end the process.</summary>
    [Fact]
    public void A_script_that_has_started_all_anew_starts_no_routine()
    {
        LuaTasker.RegisterHostFunction("restart", s_restart);
        Add("function Update() restart() note(StartCoroutine(function() WaitForFrames(1) end)) end");
        Assert.Equal("0", Step());
    }

    [Fact]
    public void Scripts_are_closed_and_loaded_again()
    {
        LuaBehaviour part = Add("function Update() note('old') end StartCoroutine(function() while true do WaitForFrames(1) note('routine') end end)");
        Assert.Equal("old|routine", Step());
        LuaBehaviour.CloseAll();
        Eval("collectgarbage()");
        Assert.Equal("", Step(2));
        Write("LuaRoot/part.lua", "function Update() note('new') end");
        SourceCache.Close();
        LuaBehaviour.ReloadAll();
        Assert.Equal("new", Step());

        // A new Lua state: the next call finds the script gone.
        LuaTasker.Uninitialize();
        Assert.Equal("", Step());
        Start();
        Assert.Equal("new", Step());
        Assert.Empty(TakeErrors());

        Write("LuaRoot/part.lua", "function Newest() end");
        LuaStartup.ReInitialize();
        Assert.True(part.GetMethod("Newest"));
        LuaStartup.Uninitialize();
        Assert.Null(part.GetMethods());
    }
}
