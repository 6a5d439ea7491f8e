namespace PlumeGame;

/// <summary>Wires the framework together once the launcher has handed over.</summary>
public partial class Setup : AOT.Setup
{
    public static new void ExportAPIs() => API_InitCoreLib = InitCoreLib;

    public static new void InitCoreLib() { }
}
