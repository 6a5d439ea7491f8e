/*
 * Compares two ways for a Lua script to turn the same bytes into a table. Start readies the Lua
 * state, registers s_read as a global function and has Load compile Loop twice, once with the name
 * of each reader. The benchmarks then only invoke the two compiled functions, so compiling is not
 * measured. Both loops call BeginRead and pass the schema, which s_read ignores.
 */
using BenchmarkDotNet.Attributes;
using Morvek.Base;
using NativeLua;
using Network;
using static NativeLua.LuaDLL;

namespace Bench;

/// <summary>A script reads a message of ten fields, 1,000 times: by its schema, and by a function that was written for just this message.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class ScriptMessages
{
    /// <summary>
    /// Must equal the end of the loop inside Loop, since BenchmarkDotNet divides each time by it.
    /// </summary>
    const int Times = 1000;
    const string Loop = "local schema = { fields = 'id,count,level,name,x,y,speed,kind,time,isHere,ttunopowry' } "
        + "return function() for i = 1, 1000 do LuaNetProto.BeginRead() {0}(schema) end end";

    static readonly FastestBinaryReader s_reader = new(new byte[256]);

    /// <summary>
    /// Held in a static field, so the delegate is not collected while Lua can still call it.
    /// </summary>
    static readonly lua_CFunction s_read = static L =>
    {
        // All calls share one reader of 256 bytes, which would run out without going back to the
        // start.
        s_reader.BaseStream.Seek(0, System.IO.SeekOrigin.Begin);
        lua_createtable(L, 0, 10);
        Set(L, "id"u8, s_reader.ReadInt32());
        Set(L, "count"u8, s_reader.ReadInt32());
        Set(L, "level"u8, s_reader.ReadUInt16());
        lua_pushstring(L, "name"u8);
        // Read only to move past the value; the text pushed next is fixed.
        s_reader.ReadUInt16();
        lua_pushstring(L, ""u8);
        lua_rawset(L, -3);
        SetNumber(L, "x"u8, s_reader.ReadDouble());
        SetNumber(L, "y"u8, s_reader.ReadSingle());
        SetNumber(L, "speed"u8, s_reader.ReadDouble());
        Set(L, "kind"u8, s_reader.ReadByte());
        lua_pushstring(L, "time"u8);
        lua_pushinteger64(L, s_reader.ReadInt64());
        lua_rawset(L, -3);
        lua_pushstring(L, "isHere"u8);
        lua_pushboolean(L, s_reader.ReadBoolean());
        lua_rawset(L, -3);
        return 1;
    };

    LuaFunctor _bySchema = null!, _byHand = null!;

    [GlobalSetup]
    public void Start()
    {
        TestHost.Get();
        LuaTasker.Initialize();
        LuaNetProto.Initialize();
        nint L = LuaTasker.GetLuaMainThread();
        lua_register(L, "readByHand", s_read);
        _bySchema = Load(L, "LuaNetProto.Deserialize");
        _byHand = Load(L, "readByHand");
    }

    [Benchmark(Baseline = true, Description = "by hand", OperationsPerInvoke = Times)]
    public void ByHand() => _byHand.Invoke();

    [Benchmark(Description = "by schema", OperationsPerInvoke = Times)]
    public void BySchema() => _bySchema.Invoke();

    static LuaFunctor Load(nint L, string read)
    {
        // Replace and not string.Format, which would trip over the braces of the Lua table.
        luaL_dostring(L, Loop.Replace("{0}", read));
        return new LuaFunctor(L, -1, false, null);
    }

    static void Set(nint L, System.ReadOnlySpan<byte> name, int value)
    {
        // With key and value pushed, the table stands at -3; lua_rawset pops both and leaves it on
        // top.
        lua_pushstring(L, name);
        lua_pushinteger(L, value);
        lua_rawset(L, -3);
    }

    static void SetNumber(nint L, System.ReadOnlySpan<byte> name, double value)
    {
        lua_pushstring(L, name);
        lua_pushnumber(L, value);
        lua_rawset(L, -3);
    }
}
