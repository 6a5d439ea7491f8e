using System;
using System.Reflection;
using Morvek.Base;
using Plugins.AOT;

namespace Morvek.Tests.Facades;

public sealed class FacadeTests : IDisposable
{
    public FacadeTests()
    {
        TestHost.Get();
        Utils.findTypeInAssemblyHook += Find;
    }

    public void Dispose() => Utils.findTypeInAssemblyHook -= Find;

    static (bool, Type?) Find(string name, Assembly? module) => name == nameof(Deriving) ? (true, typeof(Deriving)) : default;

    /// <summary>It has the facade's own method, which would ask it again.</summary>
    sealed class Deriving : VibrationAPI;

    [Theory]
    [InlineData(nameof(Deriving), "there is no ExportAPIs in")]
    [InlineData("Missing", "there is no class")]
    public void A_facade_without_an_implementation_names_both(string implementation, string reason)
    {
        using var notes = new LogNotes();
        Facade.Bind(typeof(VibrationAPI), implementation, UtilsExtensions.AssemblyID.Plugins_AOT);
        Assert.Equal([$"Plugins.AOT.VibrationAPI does nothing: {reason} {implementation}"], notes.TakeErrors());
    }
}
