using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A table that lives on when it has left the stack.</summary>
public sealed class LuaTable : LuaHandle
{
    /// <summary>Holds nothing when there is no table at the index. With luaGC, the state disposes the handle at its end.</summary>
    public LuaTable(nint L, int index, bool luaGC) : base(L)
    {
        if (L != 0 && lua_istable(L, index)) Bind(index, luaGC);
    }

    /// <summary>False: there is no table and nothing was pushed.</summary>
    public bool PushToStack()
    {
        if (!IsBound) return false;
        Push(_L);
        return lua_istable(_L, -1);
    }

    /// <summary>Pushes the table; the view is empty when there is none.</summary>
    public LuaTinker.Table ToStackTable() => PushToStack() ? new LuaTinker.Table(_L, -1) : LuaTinker.Table.Empty;
}
