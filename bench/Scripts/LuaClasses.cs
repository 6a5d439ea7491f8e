/*
 * Compares two bindings at using one C# class from Lua. Setup makes the class known to both,
 * builds each line of s_loops into a function for each of them, and checks that both give the same
 * number. The position in s_loops ties everything together: it picks the function for Run and
 * RunNlua, and the benchmarks pass it as a literal.
 */
using System;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Bench;

/// <summary>A class of C# in scripts, 1,000 uses at a time.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LuaClasses
{
    /// <summary>
    /// Has to match the 1000 in the loops, as the time is divided by it.
    /// </summary>
    const int Uses = 1000;

    /// <summary>
    /// Each loop ends with a number that can be checked: 1005 for Move, 1000 for Hit, 5 * 1000 =
    /// 5000 for the reads, 1000 for the writes, 5 and 1000 for the constructors. The order must not
    /// change without the numbers in the benchmarks.
    /// </summary>
    static readonly string[] s_loops =
    [
        "for i = 1, 1000 do o:Move(i, 2, 3) end return o.X",
        "for i = 1, 1000 do o:Hit(i) end return o.Health",
        "local s = 0 for i = 1, 1000 do s = s + o.Health end return s",
        "for i = 1, 1000 do o.Health = i end return o.Health",
        "for i = 1, 1000 do o = new() end return o.Health",
        "for i = 1, 1000 do o = newNamed('orc', i) end return o.Health",
    ];

    /// <summary>
    /// Scripts name it with a plus sign, the way reflection writes a nested type.
    /// </summary>
    public class Unit
    {
        public Unit() { }
        public Unit(string name, int health) => (Name, Health) = (name, health);

        public string Name { get; } = "";
        public int Health { get; set; } = 5;
        public float X { get; private set; }

        public void Move(float x, float y, float z) => X = x + y + z;
        public void Hit(int damage) => Health = damage;
        /// <summary>
        /// Gives NLua two overloads to choose from by the argument, while the other binding is told
        /// the signature with int.
        /// </summary>
        public void Hit(string weapon) => Health = weapon.Length;
    }

    readonly NLua.Lua _nlua = new();
    readonly NLua.LuaFunction[] _nluaLoops = new NLua.LuaFunction[s_loops.Length];
    NLuaState _lua;

    [GlobalSetup]
    public void Setup()
    {
        LuaTinker.AllowType(typeof(Unit));
        LuaTasker.Initialize();
        _lua = LuaTasker.GetLuaMainThread();
        // Two constructors are declared, and the script fetches them as new and new_2. With NLua
        // both names stand for the imported type, and the arguments decide.
        luaL_dostring(_lua, """
            local unit = LuaTinker.DefineClass('Bench.LuaClasses+Unit'):ctor():ctor('string, int')
                :method('Move'):method('void Hit(int)'):prop('Health'):prop('X')
            new, newNamed = unit.new, unit.new_2
            """);
        _nlua.LoadCLRPackage();
        _nlua.DoString($"luanet.load_assembly('{typeof(Unit).Assembly.GetName().Name}') new = luanet.import_type('Bench.LuaClasses+Unit') newNamed = new");
        for (int i = 0; i < s_loops.Length; i++)
        {
            // Locals outside the function save a lookup of globals in the loop. The inner o starts
            // each run from the same object, even where the loop replaces it.
            string loop = "local new, newNamed, o = new, newNamed, new() return function() local o = o " + s_loops[i] + " end";
            // The function stays on the stack, loop i at index i + 1, which requires an empty
            // stack before the first one.
            luaL_dostring(_lua, loop);
            _nluaLoops[i] = (NLua.LuaFunction)_nlua.DoString(loop)[0];
            // Converted, since NLua returns a boxed number whose type may differ from double. This
            // also runs each loop once before measuring.
            if (Run(i) != Convert.ToDouble(RunNlua(i))) throw new InvalidOperationException("The two differ in: " + loop);
        }
    }

    [GlobalCleanup]
    public void Close()
    {
        LuaTasker.Uninitialize();
        _nlua.Dispose();
    }

    /// <summary>
    /// Pushes a copy for the call to use up, then pops the result, so the loops keep their places
    /// on the stack.
    /// </summary>
    double Run(int loop)
    {
        lua_pushvalue(_lua, loop + 1);
        lua_pcall(_lua, 0, 1, 0);
        double result = lua_tonumber(_lua, -1);
        lua_pop(_lua, 1);
        return result;
    }

    object RunNlua(int loop) => _nluaLoops[loop].Call()[0];

    [BenchmarkCategory("method"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Method() => Run(0);

    [BenchmarkCategory("method"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaMethod() => RunNlua(0);

    [BenchmarkCategory("method with overloads"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Overload() => Run(1);

    [BenchmarkCategory("method with overloads"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaOverload() => RunNlua(1);

    [BenchmarkCategory("property, read"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Read() => Run(2);

    [BenchmarkCategory("property, read"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaRead() => RunNlua(2);

    [BenchmarkCategory("property, written"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Write() => Run(3);

    [BenchmarkCategory("property, written"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaWrite() => RunNlua(3);

    [BenchmarkCategory("constructor"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double Construct() => Run(4);

    [BenchmarkCategory("constructor"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaConstruct() => RunNlua(4);

    [BenchmarkCategory("constructor with arguments"), Benchmark(OperationsPerInvoke = Uses, Description = "ours")]
    public double ConstructNamed() => Run(5);

    [BenchmarkCategory("constructor with arguments"), Benchmark(OperationsPerInvoke = Uses, Description = "NLua")]
    public object NluaConstructNamed() => RunNlua(5);
}
