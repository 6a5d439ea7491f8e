using System;
using Morvek.Base;

namespace PlumeGame.AOT;

/// <summary>How the game-logic module has the compiled game layer wire the framework together.</summary>
public class Setup
{
    public static Action? API_InitCoreLib;

    static Setup() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Utils.RflxStaticCall(Utils.FindTypeInAssembly("PlumeGame.Setup", EngineUtils.Assembly_Host), nameof(ExportAPIs));

    /// <summary>Once, before the root game behaviour is created.</summary>
    public static void InitCoreLib() => API_InitCoreLib?.Invoke();
}
