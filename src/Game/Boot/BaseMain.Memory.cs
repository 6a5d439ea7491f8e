using Morvek.Base;
using Morvek.Core;
using NativeLua;

namespace PlumeGame;

partial class BaseMain
{
    /// <summary>While the game still starts, what it has loaded is what it needs.</summary>
    void OnMemoryLow()
    {
        using var place = new FunctionCallStackScope(0);
        ULogFile.Shared.instance.Log("OnMemoryLow: Application has received a low memory warning!");
        if (!StartupStateAPI.done) return;
        if (LuaTasker.GetLuaMainThread() is var L and not 0) LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        ABMApi.UnloadUnusedAssets();
    }
}
