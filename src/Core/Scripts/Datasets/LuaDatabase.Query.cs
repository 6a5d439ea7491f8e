using System;
using System.Runtime.InteropServices;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>Reads the fields of the table at the index, which stays on the stack as long.</summary>
    public Query CreateQuery(int tableIndex, string? tag)
    {
        Query query = SimplePool<Query>.sharedInstance.Allocate();
        query._Ctor(L, tableIndex, tag);
        return query;
    }

    /// <summary>Reads the fields of the table that an expression like "items.weapons" gives. It lies on the stack until the query ends.</summary>
    public Query? CreateQuery(string cmd, string? tag)
    {
        int top = lua_gettop(L);
        try
        {
            CreateEnvTable(L);
            Query query = SimplePool<Query>.sharedInstance.Allocate();
            query._Ctor(L, cmd, top + 1, tag);
            return query;
        }
        catch (Exception e)
        {
            lua_settop(L, top);
            LuaTinker.LogError(e.ToString());
            return null;
        }
    }

    /// <summary>
    /// Reads the fields of one table. What is missing, or is of another kind, reads as 0, false or "". The raw readers pass the
    /// metatable by. To be disposed after use.
    /// </summary>
    public sealed unsafe partial class Query : IDisposable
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
        public Query(nint L, int tableIndex, string? tag) => _Ctor(L, tableIndex, tag);
        public Query(nint L, string cmd, int envTableIndex, string? tag) => _Ctor(L, cmd, envTableIndex, tag);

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

        internal void _Ctor(nint L, int tableIndex, string? tag)
        {
            (_tag, _state) = (tag, ObjectCache.Get(L));
            fixed (InternalData* record = &_internalData) LuaDatabase_Query_Ctor(record, L, tableIndex);
        }

        /// <summary>The table for the command's globals lies on top of the stack, and leaves it with the query; 0 for none.</summary>
        internal void _Ctor(nint L, string cmd, int envTableIndex, string? tag)
        {
            (_tag, _state) = (tag, ObjectCache.Get(L));
            _internalData.Reset();
            int top = lua_gettop(L);
            (_internalData._L, _internalData._stackSize) = (L, envTableIndex != 0 ? top - 1 : top);
            if (!Run(L, $"return {ROOT_NAME}.{cmd}", envTableIndex, 1)) return;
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
    }
}
