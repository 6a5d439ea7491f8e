using Engine;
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
        AssetMemoryProfilerMethods.FullGC(true);
        if (LuaTasker.GetLuaMainThread() is var L and not 0) LuaTinker.GC(L, LuaTinker.LUA_GC.Collect, 0);
        if (!AssetMemoryProfilerMethods.enableUnloadUnusedAssetsInFullGC) ABMApi.UnloadUnusedAssets();
    }

    public static void ReportMemoryStat() => AssetMemoryProfilerMethods.ReportMemoryStat();

    /// <summary>While assets are traced: what has no component of its own that knows of pools gets one that notes who took it and gave it back.</summary>
    static void MarkSpawned(PrefabPool pool, Transform instance, bool isSpawned)
    {
        if (!isSpawned || !UDebug.enabled || !AssetObject.debugTracing || instance == null) return;
        using GlobalBuffer<ISpawnable> known = GlobalBuffer<ISpawnable>.Get();
        instance.GetComponents(known);
        if (!known.Exists(static part => part is VFXBase or ModelInfoCache or SpawnableObject)) instance.gameObject.AddComponent<SpawnableObject>();
    }
}
