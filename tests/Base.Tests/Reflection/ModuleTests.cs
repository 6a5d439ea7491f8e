/*
 * Checks the lookup of assemblies, types and static methods by AssemblyID or by name. An ID gives
 * null until an assembly of that name is loaded, so one test builds such an assembly in memory and
 * looks before and after. The constructor gets the test host first, once per test.
 */
using System.Collections.Generic;
using System.Reflection;
using System.Reflection.Emit;
using Morvek.Base;
using static Morvek.Base.UtilsExtensions;

public class ModuleTests
{
    public ModuleTests() => TestHost.Get();

    [Fact]
    public void Module_is_found_once_it_is_loaded_and_the_log_tells_of_it()
    {
        // These two have to come before the assembly is defined, since it stays loaded for the
        // rest of the process.
        Assert.Null(GetAssembly(AssemblyID.TextDef));
        Assert.Null(Utils.ext.FindType("Morvek.Base.Utils", AssemblyID.TextDef));
        var log = new List<string?>();
        LogFile.logHook += entry => log.Add(entry.message);
        ModuleBuilder module = AssemblyBuilder.DefineDynamicAssembly(new AssemblyName("TextDef"), AssemblyBuilderAccess.Run).DefineDynamicModule("TextDef");
        module.DefineType("Morvek.Base.Utils", TypeAttributes.Public).CreateType();
        LogFile.ResetLogHook();

        Assert.Contains("Assembly loaded: 'TextDef, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null', path: '*'", log);
        Assembly? found = GetAssembly(AssemblyID.TextDef);
        Assert.Equal("TextDef", found?.GetName().Name);
        Assert.Equal((found, null, found), (GetAssemblyFromName("TextDef"), GetAssemblyFromName("textdef"), FindAssembly("textdef", ignoreCase: true)));
        // The real Morvek_Base has a type of this name too. IDs are tried in the given order:
        // Game_Main isn't loaded and is passed over, then TextDef answers first.
        Assert.Same(found, Utils.ext.FindType("Morvek.Base.Utils", AssemblyID.Game_Main, AssemblyID.TextDef, AssemblyID.Morvek_Base)?.Assembly);
    }

    [Theory]
    [InlineData(AssemblyID.Unknown, "")]
    [InlineData(AssemblyID._Count, "")]
    [InlineData(AssemblyID.Morvek_Core_Extensions, "Morvek_Core.Extensions")]
    [InlineData(AssemblyID.Game_Main, "Game.Main")]
    public void Numbers_stand_for_names(AssemblyID id, string name) => Assert.Equal((name, null), (IDToName(id), GetAssembly(id)));

    [Fact]
    public void Static_methods_are_called_by_name()
    {
        Assert.Equal(4, Utils.ext.RflxStaticCall("Morvek.Base.Utils", "AlignToBlock", 3, AssemblyID.Morvek_Base));
        Assert.Null(Utils.ext.RflxStaticCall("Morvek.Base.Utils", "AlignToBlock", 3, AssemblyID.Game_Main));
    }
}
