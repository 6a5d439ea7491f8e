using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    // By keys in UTF-8, such as "level"u8, which need no text to be made or converted.
    unsafe partial class Query
    {
        public int RawGetInt(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_RawGetInt, key);
        public int GetInt(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_GetInt, key);
        public float RawGetFloat(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_RawGetFloat, key);
        public float GetFloat(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_GetFloat, key);
        public double RawGetNumber(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_RawGetNumber, key);
        public double GetNumber(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_GetNumber, key);
        public bool RawGetBoolean(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_RawGetBoolean, key);
        public bool GetBoolean(ReadOnlySpan<byte> key) => Read(&LuaDatabase_Query_GetBoolean, key);

        T Read<T>(delegate*<void*, ReadOnlySpan<byte>, T> read, ReadOnlySpan<byte> key)
        {
            fixed (InternalData* record = &Record) return read(record, key);
        }

        /// <summary>The text where Lua keeps it, good as long as the table holds it; 0 where there is none.</summary>
        public nint RawGetStringPtr(ReadOnlySpan<byte> key, out int len)
        {
            fixed (InternalData* record = &Record) return LuaDatabase_Query_RawGetStringPtr(record, key, out len);
        }

        /// <inheritdoc cref="RawGetStringPtr(ReadOnlySpan{byte}, out int)"/>
        public nint GetStringPtr(ReadOnlySpan<byte> key, out int len)
        {
            fixed (InternalData* record = &Record) return LuaDatabase_Query_GetStringPtr(record, key, out len);
        }

        /// <summary>Leaves the value on the stack.</summary>
        public void RawGetField(ReadOnlySpan<byte> key)
        {
            fixed (InternalData* record = &Record) LuaDatabase_Query_RawGetField(record, key);
        }

        /// <inheritdoc cref="RawGetField(ReadOnlySpan{byte})"/>
        public void GetField(ReadOnlySpan<byte> key)
        {
            fixed (InternalData* record = &Record) LuaDatabase_Query_GetField(record, key);
        }

        /// <summary>Null for what is neither text nor number.</summary>
        public string? RawGetString(ReadOnlySpan<byte> key) => Text(key, true);

        /// <inheritdoc cref="RawGetString(ReadOnlySpan{byte})"/>
        public string? GetString(ReadOnlySpan<byte> key) => Text(key, false);

        string? Text(ReadOnlySpan<byte> key, bool raw)
        {
            nint L = Record._L;
            if (L == 0) return "";
            int top = lua_gettop(L);
            if (raw) RawGetField(key);
            else GetField(key);
            string? text = lua_isnil(L, -1) ? "" : lua_isstring(L, -1) ? lua_tostring(L, -1) : null;
            lua_settop(L, top);
            return text;
        }
    }
}
