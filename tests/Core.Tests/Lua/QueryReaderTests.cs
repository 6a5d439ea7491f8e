/*
 * Tests the LuaDatabase_Query functions, which read fields of a Lua table through a record passed
 * by pointer. The constructor leaves one table on the stack, and each test points a record at it,
 * by stack index or by registry reference.
 */
using System;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed unsafe class QueryReaderTests : IDisposable
{
    /// <summary>
    /// The functions work on this memory directly, so the order and sizes of the fields must stay;
    /// in a 64-bit process they take 28 bytes, padded to 32.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Size = 32)]
    struct Record
    {
        public int TableIndex, Reference;
        public nint L, Table;
        public int StackSize;
    }

    NLuaState _lua = NLuaState.NewState();

    public QueryReaderTests()
    {
        _lua.L_OpenLibs();
        luaL_dostring(_lua, "return setmetatable({ n = '12', f = 0.1, t = {}, ['名'] = 2.5 }, { __index = { d = 7 } })");
    }

    public void Dispose() => _lua.Close();

    static string? Text(Record* query, ReadOnlySpan<byte> key)
    {
        nint text = LuaDatabase_Query_GetStringPtr(query, key, out int length);
        return text == 0 ? null : Marshal.PtrToStringUTF8(text, length);
    }

    [Fact]
    public void FieldsAreReadByKey()
    {
        Record query;
        LuaDatabase_Query_Ctor(&query, _lua, -1);
        Assert.Equal((12, "12"), (LuaDatabase_Query_GetInt(&query, "n"u8), Text(&query, "n"u8)));
        Assert.Equal((0.1f, 2.5, "2.5"), (LuaDatabase_Query_RawGetFloat(&query, "f"u8), LuaDatabase_Query_GetNumber(&query, "名"u8), Text(&query, "名"u8)));
        // The key d exists only behind __index, so the raw read misses it and gives 0.
        Assert.Equal((7, 0), (LuaDatabase_Query_GetInt(&query, "d"u8), LuaDatabase_Query_RawGetInt(&query, "d"u8)));
        // A table has neither text nor number, yet counts as true, as in Lua.
        Assert.Equal((null, 0, true), (Text(&query, "t"u8), LuaDatabase_Query_GetInt(&query, "t"u8), LuaDatabase_Query_GetBoolean(&query, "t"u8)));
        Assert.Equal(1, lua_gettop(_lua));
        LuaDatabase_Query_GetField(&query, "n"u8);
        Assert.Equal("12", lua_tostring(_lua, 2));
    }

    [Fact]
    public void ATableInTheRegistryIsPushedWhereItLeftTheStack()
    {
        // luaL_ref pops the table, so Validate has to push it from the registry, to index 1.
        Record query = new() { L = _lua, Reference = luaL_ref(_lua, LUA_REGISTRYINDEX) };
        Assert.True(LuaDatabase_Query_Validate(&query));
        Assert.Equal((1, 1), (query.TableIndex, lua_gettop(_lua)));
        lua_settop(_lua, 0);
        // The stack was emptied, so this read must push the table again; Dispose then removes it
        // and frees the reference.
        Assert.Equal(12, LuaDatabase_Query_GetInt(&query, "n"u8));
        LuaDatabase_Query_Dispose(&query);
        Assert.Equal((0, LUA_NOREF, (nint)0), (lua_gettop(_lua), query.Reference, query.L));
        Assert.False(LuaDatabase_Query_Validate(&query));
    }
}
