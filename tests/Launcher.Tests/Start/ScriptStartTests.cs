using System;
using System.Collections.Generic;
using Launcher;
using NativeLua;

namespace PlumeLua
{
    static class ScriptRunner
    {
        internal static readonly List<string> Calls = [];

        static void Initialize()
        {
            LuaDLL.lua_getglobal(LuaTasker.GetLuaMainThread(), Network.LuaNetProto.LIB_NAME);
            Calls.Add($"start {LuaDLL.lua_istable(LuaTasker.GetLuaMainThread(), -1)}");
        }

        static void Uninitialize() => Calls.Add("stop");
    }
}

namespace Morvek.Tests.Start
{
    public class ScriptStartTests
    {
        [Fact]
        public void The_runner_of_the_game_comes_and_goes_with_each_Lua_state()
        {
            TestHost.Get();
            List<string> calls = PlumeLua.ScriptRunner.Calls;
            LuaInitHook.onLuaInit = static _ => throw new InvalidOperationException("another's hook");
            // Somebody uses scripts before the game is there: they start again with it.
            LuaStartup.Ensure();
            Assert.Empty(calls);
            LuaStarter.Initialize();
            LuaStarter.Ensure();
            // Whatever may still be there is stopped first.
            Assert.Equal(["stop", "start True"], calls);
            LuaStarter.ReInitialize();
            LuaStartup.Uninitialize();
            LuaStartup.Uninitialize();
            Assert.Equal(["stop", "start True", "stop", "start True", "stop"], calls);
        }
    }
}
