using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>What one Lua state knows of managed types.</summary>
    public sealed class Context
    {
        internal readonly TypeHelper _typeHelper = new();
        internal readonly AliasBank _aliasBank = new();

        /// <summary>
        /// The metatables of classes by full name. It keeps them: in the tables of the namespaces another class can take the place of one, whose objects
        /// then still need their members.
        /// </summary>
        internal int _classTypeLuaTableRef = LUA_NOREF;

        /// <summary>Gives scripts the library "LuaTinker".</summary>
        public void Initialize(nint L)
        {
            InitClassTypeLuaTable(L);
            luaL_requiref(L, "LuaTinker", BindingLibrary.Open, true);
            lua_pop(L, 1);
        }

        /// <summary>Forgets all classes. Objects that scripts have keep theirs.</summary>
        public void InitClassTypeLuaTable(nint L)
        {
            Close(L);
            lua_newtable(L);
            _classTypeLuaTableRef = luaL_ref(L, LUA_REGISTRYINDEX);
        }

        public void Close(nint L)
        {
            if (L == 0 || _classTypeLuaTableRef == LUA_NOREF) return;
            luaL_unref(L, LUA_REGISTRYINDEX, _classTypeLuaTableRef);
            _classTypeLuaTableRef = LUA_NOREF;
        }
    }
}
