/*
 * Runs the same four Lua loops through the project's own binding and through NLua, to compare
 * calling a method, reading and writing a property, and constructing an object of a C# class.
 * Setup defines the globals new and counter in both Lua states, compiles each loop to a function
 * and checks some results. The benchmarks then just call these functions.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using NativeLua;
using static NativeLua.LuaDLL;

/// <summary>A class of C# in scripts, 1,000 uses at a time: its methods, properties and constructors.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LuaClasses
{
    /// <summary>
    /// Must match the 1,000 written out in the scripts, since BenchmarkDotNet divides the measured
    /// time by it to give the cost of one use.
    /// </summary>
    const int Uses = 1000;
    /// <summary>
    /// Running this text yields a function and does not start the loop. The global counter is
    /// copied to a local, so its lookup happens once per call and not 1,000 times. The sum ends at
    /// 1000 * 2 = 2000.
    /// </summary>
    const string Method = "return function() local s, o = 0, counter for i = 1, 1000 do s = o:Add(s, 2) end return s end";
    const string Read = "return function() local s, o = 0, counter for i = 1, 1000 do s = s + o.Step end return s end";
    const string Write = "return function() local o = counter for i = 1, 1000 do o.Step = i end return o.Step end";
    const string Construction = "return function() local new, o = new for i = 1, 1000 do o = new() end return o.Step end";

    public class Counter
    {
        public int Step { get; set; } = 1;
        public int Add(int a, int b) => a + b;
    }

    NLuaState _lua;
    readonly NLua.Lua _nlua = new();
    readonly NLua.LuaFunction[] _nluaLoops = new NLua.LuaFunction[4];

    [GlobalSetup]
    public void Setup()
    {
        LuaTinker.AllowType(typeof(Counter));
        LuaTasker.Initialize();
        _lua = LuaTasker.GetLuaMainThread();
        luaL_dostring(_lua, "new = LuaTinker.DefineClass('LuaClasses+Counter'):ctor():prop('Step'):method('Add').new counter = new()");
        _nlua.LoadCLRPackage();
        _nlua.DoString($"luanet.load_assembly('{typeof(Counter).Assembly.GetName().Name}')");
        _nlua.DoString("new = luanet.import_type('LuaClasses+Counter') counter = new()");
        int i = 0;
        foreach (string loop in (string[])[Method, Read, Write, Construction])
        {
            // The function this returns stays on the Lua stack. The four loops thus sit at indices
            // 1 to 4, which Run takes as its argument, while _nluaLoops counts from 0.
            luaL_dostring(_lua, loop);
            _nluaLoops[i++] = (NLua.LuaFunction)_nlua.DoString(loop)[0];
        }
        // A new Counter has a Step of 1, and the method loop adds up to 2000. NLua hands back a
        // Lua integer as a long, hence 2000L.
        if (Run(4) != 1 || Run(1) != 2000 || !_nluaLoops[0].Call()[0].Equals(2000L)) throw new System.InvalidOperationException("The scripts do not work.");
    }

    [GlobalCleanup]
    public void Close()
    {
        LuaTasker.Uninitialize();
        _nlua.Dispose();
    }

    /// <summary>
    /// Pushes a copy of the function at this stack index, since the call consumes what it runs. The
    /// one result is read and popped, so the stack is back to the four functions for the next call.
    /// </summary>
    double Run(int function)
    {
        lua_pushvalue(_lua, function);
        lua_pcall(_lua, 0, 1, 0);
        double result = lua_tonumber(_lua, -1);
        lua_pop(_lua, 1);
        return result;
    }

    [BenchmarkCategory("method"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double CallMethod() => Run(1);

    [BenchmarkCategory("method"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaMethod() => _nluaLoops[0].Call()[0];

    [BenchmarkCategory("property read"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double ReadProperty() => Run(2);

    [BenchmarkCategory("property read"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaRead() => _nluaLoops[1].Call()[0];

    [BenchmarkCategory("property write"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double WriteProperty() => Run(3);

    [BenchmarkCategory("property write"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaWrite() => _nluaLoops[2].Call()[0];

    [BenchmarkCategory("constructor"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Construct() => Run(4);

    [BenchmarkCategory("constructor"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaConstruct() => _nluaLoops[3].Call()[0];
}
