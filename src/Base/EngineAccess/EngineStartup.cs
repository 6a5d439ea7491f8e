using System;
using System.Reflection;
using Engine;

namespace Morvek.Base;

/// <summary>The framework's first steps in the engine.</summary>
public static class EngineStartup
{
    /// <summary>What belongs to the main thread, and what other threads will ask for, is found here, once.</summary>
    [StartupHook(StartupPhase.ModulesLoaded, int.MinValue + 1)]
    public static void OnAfterAssembliesLoaded()
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.Log("EngineStartup.OnAfterAssembliesLoaded");
        Utils.SaveMainThreadId();
        ProjectPath.Setup();
        StreamingAssetsLoader_Android.Setup();
        _ = EngineUtils.buildPlatform;
        AppDomain.CurrentDomain.AssemblyLoad += NoteModule;
    }

    static void NoteModule(object? sender, AssemblyLoadEventArgs loaded)
    {
        Assembly module = loaded.LoadedAssembly;
        string path = module.IsDynamic || module.Location == "" ? "*" : module.Location;
        ULogFile.Shared.instance.Log("Assembly loaded: '{0}', path: '{1}'", module.FullName, path);
    }
}
