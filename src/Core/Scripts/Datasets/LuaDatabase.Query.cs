using System;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>
    /// Reads the fields of one table. What is missing, or is of another kind, reads as 0, false or "". The raw readers pass the
    /// metatable by. To be disposed after use.
    /// </summary>
    public sealed unsafe class Query : IDisposable
    {
        /// <summary>The library's record of the query.</summary>
        [StructLayout(LayoutKind.Sequential)]
        internal struct InternalData
        {
            public int _tableIndex;
            public int _ref;
            public nint _L;
            public nint _tableObject;
            public int _stackSize;

            public void Reset() => this = new InternalData { _ref = LUA_NOREF };
        }

        delegate T Reader<T>(Query query, ReadOnlySpan<byte> key);

        InternalData _internalData;
        string? _tag;
        bool _disposed;

        /// <summary>Lives as long as the state.</summary>
        ObjectCache? _state;

        static Query()
        {
            SimplePool<Query>.CreateInstance = static () => new Query();
            SimplePool<Query>.CtorFunc = static query =>
            {
                query._internalData.Reset();
                (query._tag, query._disposed) = (null, false);
            };
        }

        public Query() => _internalData.Reset();
        public Query(nint L, int tableIndex, string? tag) => Begin(L, tableIndex, tag);
        public Query(nint L, string cmd, int envTableIndex, string? tag) => Begin(L, cmd, envTableIndex, tag);

        ~Query()
        {
            if (!_disposed && _state is { L: not 0 } && MainDispatcher.Exists) MainDispatcher.Queue(Release);
        }

        public string? tag => _tag;
        public NLuaState LuaState => Record._L;

        /// <summary>Empty once the state is closed: the library then reads nothing.</summary>
        ref InternalData Record
        {
            get
            {
                if (_state is not { L: not 0 }) _internalData.Reset();
                return ref _internalData;
            }
        }

        internal void Begin(nint L, int tableIndex, string? tag)
        {
            (_tag, _state) = (tag, ObjectCache.Get(L));
            fixed (InternalData* record = &_internalData) LuaDatabase_Query_Ctor(record, L, tableIndex);
        }

        /// <summary>The table for the command's globals lies on top of the stack, and leaves it with the query; 0 for none.</summary>
        internal void Begin(nint L, string cmd, int envTableIndex, string? tag)
        {
            (_tag, _state) = (tag, ObjectCache.Get(L));
            _internalData.Reset();
            int top = lua_gettop(L);
            (_internalData._L, _internalData._stackSize) = (L, envTableIndex != 0 ? top - 1 : top);
            if (!QueryScript.Run(L, $"return {ROOT_NAME}.{cmd}", envTableIndex, 1)) return;
            if (lua_istable(L, -1)) _internalData._ref = luaL_ref(L, LUA_REGISTRYINDEX);
            lua_settop(L, top);
            Validate();
        }

        /// <summary>Whether there is a table to read from.</summary>
        public bool Validate()
        {
            fixed (InternalData* record = &Record) return LuaDatabase_Query_Validate(record);
        }

        public bool IsTable() => Validate();

        public LuaTinker.Table ToTable() => Validate() ? new LuaTinker.Table(_internalData._L, _internalData._tableIndex) : LuaTinker.Table.Empty;

        public void Dispose()
        {
            if (_disposed) return;
            Release();
            (_tag, _state, _disposed) = (null, null, true);
            Query? spare = this;
            SimplePool<Query>.sharedInstance.Free(ref spare);
        }

        void Release()
        {
            fixed (InternalData* record = &Record) LuaDatabase_Query_Dispose(record);
        }

        // By keys in UTF-8, such as "level"u8, which need no text to be made or converted.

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

        // The same by keys that are texts.

        public int RawGetInt(string key) => Read(key, static (query, key) => query.RawGetInt(key));
        public int GetInt(string key) => Read(key, static (query, key) => query.GetInt(key));
        public float RawGetFloat(string key) => Read(key, static (query, key) => query.RawGetFloat(key));
        public float GetFloat(string key) => Read(key, static (query, key) => query.GetFloat(key));
        public double RawGetNumber(string key) => Read(key, static (query, key) => query.RawGetNumber(key));
        public double GetNumber(string key) => Read(key, static (query, key) => query.GetNumber(key));
        public bool RawGetBoolean(string key) => Read(key, static (query, key) => query.RawGetBoolean(key));
        public bool GetBoolean(string key) => Read(key, static (query, key) => query.GetBoolean(key));
        public string? RawGetString(string key) => Read(key, static (query, key) => query.RawGetString(key));
        public string? GetString(string key) => Read(key, static (query, key) => query.GetString(key));

        public nint RawGetStringPtr(string key, out int len)
        {
            (nint text, len) = Read(key, static (query, key) => (query.RawGetStringPtr(key, out int length), length));
            return text;
        }

        public nint GetStringPtr(string key, out int len)
        {
            (nint text, len) = Read(key, static (query, key) => (query.GetStringPtr(key, out int length), length));
            return text;
        }

        public void RawGetField(string key) => Read(key, static (query, key) =>
        {
            query.RawGetField(key);
            return 0;
        });

        public void GetField(string key) => Read(key, static (query, key) =>
        {
            query.GetField(key);
            return 0;
        });

        T Read<T>(string key, Reader<T> read)
        {
            using var name = new Utf8Argument(key, stackalloc byte[Utf8Argument.Room(key)]);
            return read(this, name.Bytes);
        }
    }
}
