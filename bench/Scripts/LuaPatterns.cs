/*
 * Runs the same three pattern searches through two string libraries in one Lua state. Setup leaves
 * six functions on the stack, and the benchmarks call them by index.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Bench;

/// <summary>Searches by patterns, 1,000 at a time, against those of Lua's own library, which nothing can stop.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LuaPatterns
{
    const int Calls = 1000;

    readonly NLuaState _lua = NLuaState.NewState();

    [GlobalSetup]
    public void Setup()
    {
        _lua.L_OpenLibs();
        luaL_requiref(_lua, "own", luaopen_string, true);
        // luaL_requiref leaves the library on the stack. Clearing it lets the functions start at
        // index 1.
        lua_settop(_lua, 0);
        // The order gives the indices: match, find and gsub of string are 1 to 3, those of own 4
        // to 6.
        foreach (string library in new[] { "string", "own" })
        {
            // Captures "key_name" and "some value". The local spares the loop a lookup in the
            // library table.
            Push($"local match = {library}.match return function() for i = 1, 1000 do match('key_name = some value', '^([%w_]+)%s*=%s*(.-)$') end end");
            Push($"local find = {library}.find return function() for i = 1, 1000 do find('a line with a word in it', 'word') end end");
            // %0 stands for the whole match, so the text becomes "<one> <two> <three> <four>".
            Push($"local gsub = {library}.gsub return function() for i = 1, 1000 do gsub('one two three four', '%a+', '<%0>') end end");
        }
    }

    void Push(string chunk) => luaL_dostring(_lua, chunk);

    /// <summary>
    /// Asks for no results, so a finished call leaves just the six functions behind.
    /// </summary>
    void Run(int function)
    {
        lua_pushvalue(_lua, function);
        lua_pcall(_lua, 0, 0, 0);
    }

    [BenchmarkCategory("two captures"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public void Match() => Run(1);

    [BenchmarkCategory("two captures"), Benchmark(OperationsPerInvoke = Calls, Description = "Lua")]
    public void LuaMatch() => Run(4);

    [BenchmarkCategory("a plain word"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public void Find() => Run(2);

    [BenchmarkCategory("a plain word"), Benchmark(OperationsPerInvoke = Calls, Description = "Lua")]
    public void LuaFind() => Run(5);

    [BenchmarkCategory("four words replaced"), Benchmark(OperationsPerInvoke = Calls, Description = "ours")]
    public void Replace() => Run(3);

    [BenchmarkCategory("four words replaced"), Benchmark(OperationsPerInvoke = Calls, Description = "Lua")]
    public void LuaReplace() => Run(6);
}
