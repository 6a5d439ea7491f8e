using Engine;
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

        // The action is an argument, also when there is no object any more.
        string told = "";
        PlumeScriptLite.fixPushObj_ = static (L, o) => lua_pushstring(L, o.name);
        PlumeScriptLite.fixPushAction_ = (L, action) => lua_pushcfunction(L, _ =>
        {
            action();
            return 0;
        });
        lua_register(L, "tell", L =>
        {
            told += lua_tostring(L, 1) + " ";
            return 0;
        });
        Assert.Equal(0, luaL_dostring(L, "return { show = function(o, done) tell(tostring(o)) done() end }"));
        module = new PlumeScriptLite(L, luaL_ref(L, LUA_REGISTRYINDEX));
        var lamp = new GameObject("lamp");
        module.Action("show", lamp, () => told += "done ");
        EngineObject.DestroyImmediate(lamp);
        module.Action("show", lamp, () => told += "done");
        (PlumeScriptLite.fixPushObj_, PlumeScriptLite.fixPushAction_) = (null, null);
        Assert.Equal("lamp done nil done", told);

        // What is left of a module when the scripts have started again does nothing.
        var late = new PlumeScriptLite(L, luaL_ref(L, LUA_REGISTRYINDEX));
        lua_close(L);
        late.Action("hit");
        late.Dispose();
    }
}
