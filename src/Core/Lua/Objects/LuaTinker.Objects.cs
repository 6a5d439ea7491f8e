using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Pushes the object's one userdata, or nil.</summary>
    public static void lua_pushobject(nint L, object? o) => ObjectCache.Get(L).PushObject(L, o, PushMeta, _ClassTypeLuaTableRef);

    public static object? lua_toobject(nint L, int index) => HostHandles.FindOwned(ToHandle(L, index), out _);
}
