using PlumeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Tests.Start;

public class ScriptModuleTests
{
    [Fact]
    public void Functions_of_a_module_are_called_and_their_errors_stay_inside()
    {
        TestHost.Get();
        nint L = luaL_newstate();
        luaL_openlibs(L);
        Assert.Equal(0, luaL_dostring(L, "calls = 0; return { hit = function() calls = calls + 1 end, fail = function() error('no') end }"));
        var module = new PlumeScriptLite(L, luaL_ref(L, LUA_REGISTRYINDEX));
        int top = lua_gettop(L);
        foreach (string name in (string[])["hit", "fail", "missing", "", "hit"]) module.Action(name);
        module.Dispose();
        module.Action("hit");
        lua_getglobal(L, "calls");
        Assert.Equal((2, top + 1), (lua_tointeger(L, -1), lua_gettop(L)));

        // What is left of a module when the scripts have started again does nothing.
        var late = new PlumeScriptLite(L, luaL_ref(L, LUA_REGISTRYINDEX));
        lua_close(L);
        late.Action("hit");
        late.Dispose();
    }
}
