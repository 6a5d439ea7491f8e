using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Tells the log what the memory is used for.</summary>
public static class AssetMemoryProfilerMethodsAPI
{
    public static Action? API_ReportMemoryStat;

    static AssetMemoryProfilerMethodsAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(AssetMemoryProfilerMethodsAPI), "Morvek.Core.AssetMemoryProfilerMethods", AssemblyID.Assembly_Host);

    public static void ReportMemoryStat() => API_ReportMemoryStat?.Invoke();
}
