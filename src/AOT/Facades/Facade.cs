using System;
using System.Reflection;
using System.Runtime.CompilerServices;
using Morvek.Base;

/// <summary>
/// What the facades of this module share: a class above it fills their fields in its method ExportAPIs, or puts its functions into a table, each under the
/// name of the field that takes it.
/// </summary>
static class Facade
{
    const string Method = "ExportAPIs";
    const BindingFlags OwnStatic = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>The modules are tried in order. Without the class this is told in the log, and the facade does nothing.</summary>
    internal static void Bind(Type facade, string implementation, params ReadOnlySpan<AssemblyID> modules) => Bind(facade, implementation, modules, null);

    internal static void AskFor(this Dataset exports, Type facade, string implementation, params ReadOnlySpan<AssemblyID> modules)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(exports);
        Bind(facade, implementation, modules, arguments);
    }

    /// <summary>One that is missing is told in the log.</summary>
    internal static void Take<T>(
        this Dataset exports, ref T? field, [CallerArgumentExpression(nameof(field))] string name = "", [CallerMemberName] string taker = "")
        where T : Delegate =>
        UDebug.Ensure(exports.TryGetValue(name, out field), $"There is no function for {name}", taker);

    static void Bind(Type facade, string implementation, ReadOnlySpan<AssemblyID> modules, object?[]? arguments)
    {
        Type? found = null;
        foreach (AssemblyID module in modules) found ??= Utils.ext.FindType(implementation, module);
        // A class may derive from its facade, whose own method would come here again.
        for (Type? type = found; type != null && type.Assembly != typeof(Facade).Assembly; type = type.BaseType)
        {
            if (type.GetMethod(Method, OwnStatic) is not { } method) continue;
            method.Invoke(null, arguments);
            return;
        }
        string missing = found != null ? $"there is no {Method} in"
            : IsAnyLoaded(modules) ? "there is no class"
            : $"the module {UtilsExtensions.IDToName(modules[0])} is not loaded, which has";
        ULogFile.Shared.instance.LogError("{0} does nothing: {1} {2}", facade.FullName, missing, implementation);
    }

    static bool IsAnyLoaded(ReadOnlySpan<AssemblyID> modules)
    {
        foreach (AssemblyID module in modules)
        {
            if (UtilsExtensions.GetAssembly(module) != null) return true;
        }
        return false;
    }
}
