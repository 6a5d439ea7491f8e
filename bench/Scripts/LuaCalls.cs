/*
 * Compares three bindings at the same small tasks: Lua calling a managed function, and managed
 * code calling a Lua one. Setup loads the same chunks into each state. For the first two bindings
 * the resulting functions stay on the Lua stack and are addressed by their index, so the order of
 * loading matters; NLua hands them out as objects.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Bench;

/// <summary>Calls across the border between Lua and managed code, 1,000 at a time. The other two bind Lua 5.4.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LuaCalls
{
    /// <summary>
    /// Must equal the 1000 written in the Lua loops, because BenchmarkDotNet divides the time of an
    /// invocation by it.
    /// </summary>
    const int Calls = 1000;
    /// <summary>
    /// Running the chunk only returns the function, so compiling is not measured. A run sums i + 2
    /// for 1 to 1000, which is 502,500.
    /// </summary>
    const string Loop = "return function() local s = 0 for i = 1, 1000 do s = s + add(i, 2) end return s end";
    const string LengthLoop = "return function() local s = 0 for i = 1, 1000 do s = s + length('some text') end return s end";
    const string Sum = "return function(a, b) return a + b end";

    /// <summary>
    /// Native code does not keep a delegate alive, so the callbacks are held in static fields. The
    /// number they return tells Lua how many results they pushed.
    /// </summary>
    static readonly lua_CFunction s_add = static L =>
    {
        lua_pushnumber(L, lua_tonumber(L, 1) + lua_tonumber(L, 2));
        return 1;
    };
    static readonly lua_CFunction s_length = static L =>
    {
        lua_pushinteger(L, lua_tostring(L, 1).Length);
        return 1;
    };
    static readonly KeraLua.LuaFunction s_keraAdd = static p =>
    {
        var lua = KeraLua.Lua.FromIntPtr(p);
        lua.PushNumber(lua.ToNumber(1) + lua.ToNumber(2));
        return 1;
    };
    static readonly KeraLua.LuaFunction s_keraLength = static p =>
    {
        var lua = KeraLua.Lua.FromIntPtr(p);
        lua.PushInteger(lua.ToString(1).Length);
        return 1;
    };

    readonly NLuaState _lua = NLuaState.NewState();
    readonly KeraLua.Lua _kera = new();
    readonly NLua.Lua _nlua = new();
    LuaFunctor _sum = null!;
    NLua.LuaFunction _nluaLoop = null!, _nluaSum = null!;

    /// <summary>
    /// Public and on the instance, because Setup finds it by reflection and registers it together
    /// with this object.
    /// </summary>
    public double Add(double a, double b) => a + b;

    [GlobalSetup]
    public void Setup()
    {
        _lua.L_OpenLibs();
        lua_register(_lua, "add", s_add);
        lua_register(_lua, "length", s_length);
        // Each chunk leaves its function on the stack: Loop at 1, LengthLoop at 2, Sum at 3. The
        // benchmarks use these numbers.
        luaL_dostring(_lua, Loop);
        luaL_dostring(_lua, LengthLoop);
        luaL_dostring(_lua, Sum);
        _sum = new LuaFunctor(_lua, 3, false, null);

        _kera.Register("add", s_keraAdd);
        _kera.Register("length", s_keraLength);
        _kera.DoString(Loop);
        _kera.DoString(LengthLoop);
        _kera.DoString(Sum);

        _nlua.RegisterFunction("add", this, GetType().GetMethod(nameof(Add)));
        _nluaLoop = (NLua.LuaFunction)_nlua.DoString(Loop)[0];
        _nluaSum = (NLua.LuaFunction)_nlua.DoString(Sum)[0];
    }

    /// <summary>
    /// Calls a copy, because lua_pcall takes the function off the stack. Popping the result brings
    /// the stack back to its three functions, so the indices hold for the next call.
    /// </summary>
    double Run(int function)
    {
        lua_pushvalue(_lua, function);
        lua_pcall(_lua, 0, 1, 0);
        double result = lua_tonumber(_lua, -1);
        lua_pop(_lua, 1);
        return result;
    }

    double RunKera(int function)
    {
        _kera.PushCopy(function);
        _kera.PCall(0, 1, 0);
        double result = _kera.ToNumber(-1);
        _kera.Pop(1);
        return result;
    }

    [BenchmarkCategory("function of two numbers"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public double Function() => Run(1);

    [BenchmarkCategory("function of two numbers"), Benchmark(OperationsPerInvoke = Calls, Description = "KeraLua")]
    public double KeraFunction() => RunKera(1);

    [BenchmarkCategory("function of two numbers"), Benchmark(OperationsPerInvoke = Calls, Description = "NLua")]
    public object NluaFunction() => _nluaLoop.Call()[0];

    [BenchmarkCategory("function of a text"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public double Text() => Run(2);

    [BenchmarkCategory("function of a text"), Benchmark(OperationsPerInvoke = Calls, Description = "KeraLua")]
    public double KeraText() => RunKera(2);

    [BenchmarkCategory("managed code calls Lua"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public void Functor()
    {
        // The loop is on the managed side here, so the border is crossed once for each call.
        for (int i = 0; i < Calls; i++) _sum.Invoke(i, 2);
    }

    [BenchmarkCategory("managed code calls Lua"), Benchmark(OperationsPerInvoke = Calls, Description = "KeraLua")]
    public void KeraFunctor()
    {
        for (int i = 0; i < Calls; i++)
        {
            _kera.PushCopy(3);
            _kera.PushInteger(i);
            _kera.PushInteger(2);
            // Two arguments and no results: the call removes all that was pushed, and nothing is
            // left to pop.
            _kera.PCall(2, 0, 0);
        }
    }

    [BenchmarkCategory("managed code calls Lua"), Benchmark(OperationsPerInvoke = Calls, Description = "NLua")]
    public void NluaFunctor()
    {
        for (int i = 0; i < Calls; i++) _nluaSum.Call(i, 2);
    }
}
