using System;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>Wires the framework together once the launcher has handed over. Main thread.</summary>
public partial class Setup : AOT.Setup
{
    public static new void ExportAPIs() => API_InitCoreLib = InitCoreLib;

    /// <summary>Once. What fails here ends the set-up: nothing that follows could work.</summary>
    public static new void InitCoreLib()
    {
        InitStringFormaters();
        GraphicsUtils.ShowSystemInfo();
        SystemReport.Write();
        BehaviourBinder.InitHook = BehaviourBinderInit;
        VFXffectData.InitHook = BindVFXffectClass;
        ModelInfoData.InitHook = ModelInfoCacheInit;
        SubscribeArgs.CheckSubscribePermissionHook = SubscribeArgs_CheckSubscribePermissionHook;
        ShaderCache.Setup();
        LayerUtils.Setup();
        ShaderCache.Imp_Find = ShaderCollection.Find;
        EngineUtils.SetGlobalPreUpdateRegister(PreUpdateProxy.GetRegs());
        EngineUtils.SetGlobalUpdateRegister(UpdateProxy.GetRegs());
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        Morvek.Pylonix.Setup.Initialize();
        Glue._PostSound = static (name, vital) => Utils.PCall(() => UniSoundSystem.sharedInstance?.PostSound(name, vital, 0, null, 1));
        Glue._ClearBundleCachedFiles = static () => Utils.PCall(() => ABMApi.ClearBundleCachedFiles());
        UserLayers.Setup();
        UserTags.Setup();
    }

    /// <summary>Ids are written as their numbers.</summary>
    public static void InitStringFormaters()
    {
        TextBuilder.RegisterFormatter(static (ID64 id, Span<char> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        TextBuilder.RegisterFormatter(static (ID32 id, Span<char> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        Utf8TextBuilder.RegisterFormatter(static (ID64 id, Span<byte> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        Utf8TextBuilder.RegisterFormatter(static (ID32 id, Span<byte> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
    }

    [ConsoleMethod("device.info", "Show device info")]
    public static void ShowSystemInfo() => SystemReport.Write();

    /// <summary>For the game-logic module, which may want its regions in the profiler.</summary>
    public static void SetupProfilerHooks()
    {
        ProfilerAPI.Func_BeginSample = static _ => { };
        ProfilerAPI.Func_EndSample = static () => { };
    }
}
