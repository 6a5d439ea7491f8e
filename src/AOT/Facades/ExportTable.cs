using System;
using System.Runtime.CompilerServices;
using Morvek.Base;

/// <summary>Classes above this layer put their functions into a table, each under the name of the field that takes it.</summary>
static class ExportTable
{
    internal static void AskFor(this Dataset exports, Type? implementation)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(exports);
        Utils.RflxStaticCall(implementation, "ExportAPIs", arguments);
    }

    /// <summary>One that is missing is told in the log.</summary>
    internal static void Take<T>(
        this Dataset exports, ref T? field, [CallerArgumentExpression(nameof(field))] string name = "", [CallerMemberName] string taker = "") where T : Delegate =>
        UDebug.Ensure(exports.TryGetValue(name, out field), $"There is no function for {name}", taker);
}
