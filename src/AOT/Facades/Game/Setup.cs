using System;
using Morvek.Base;

namespace PlumeGame.AOT;

/// <summary>How the game-logic module has the compiled game layer wire the framework together.</summary>
public class Setup
{
    public static Action? API_InitCoreLib;

    static Setup() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(Setup), "PlumeGame.Setup", AssemblyID.Assembly_Host);

    /// <summary>Once, before the root game behaviour is created.</summary>
    public static void InitCoreLib() => API_InitCoreLib?.Invoke();
}
