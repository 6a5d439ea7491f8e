using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;
using System.Reflection.Emit;

namespace Engine.Tests.Host;

public unsafe class ModuleTests
{
    static readonly List<string> s_hooks = [];

    [StartupHook(StartupPhase.AfterFirstScene)] static void Last() => s_hooks.Add("last");
    [StartupHook(StartupPhase.ModulesLoaded, 2)] static void Second() => s_hooks.Add("second");
    [StartupHook(StartupPhase.ModulesLoaded, 1)] static void First() => s_hooks.Add("first");
    [StartupHook(StartupPhase.ModulesLoaded)] static void Slip(string text) => s_hooks.Add(text);

    [Fact]
    public void Start_up_hooks_run_once_by_phase_and_order()
    {
        TestHost.Get();
        Assert.Equal(["first", "second", "last"], s_hooks);
    }

    [Fact]
    public void A_module_from_bytes_is_found_by_name()
    {
        byte[] image = Build("Late.Module");
        Assert.Equal(CodeRuntime.Success, CodeRuntime.LoadMetadata(image));
        Assert.Equal("", CodeRuntime.LoadModule(image)!.Location);
        Assert.NotNull(Type.GetType("Late.Type, Late.Module"));
    }

    [Fact]
    public void Bytes_that_are_no_module_or_would_be_replaced_by_a_file_are_refused()
    {
        Assert.Equal(CodeRuntime.BadImage, CodeRuntime.LoadMetadata(new byte[100]));
        Assert.Null(CodeRuntime.LoadModule(new byte[100]));
        Assert.Null(CodeRuntime.LoadModule(Build("Engine")));
    }

    [Fact]
    public void Native_functions_come_from_a_library_or_from_a_registered_table()
    {
        Assert.Throws<DllNotFoundException>(() => NativeModules.Find("Late_Native", "five"));
        delegate* unmanaged<int> five = &Five;
        NativeModules.Register("Late_Native", new Dictionary<string, nint> { ["five"] = (nint)five });
        Assert.Equal(5, ((delegate* unmanaged<int>)NativeModules.Find("Late_Native", "five"))());
        Assert.Throws<EntryPointNotFoundException>(() => NativeModules.Find("Late_Native", "six"));
        Assert.Equal(7, ((delegate* unmanaged<int, int>)NativeModules.Find("libc.so.6", "abs"))(-7));
    }

    [System.Runtime.InteropServices.UnmanagedCallersOnly] static int Five() => 5;

    static byte[] Build(string name)
    {
        var module = new PersistedAssemblyBuilder(new AssemblyName(name), typeof(object).Assembly);
        module.DefineDynamicModule(name).DefineType("Late.Type", TypeAttributes.Public).CreateType();
        var image = new MemoryStream();
        module.Save(image);
        return image.ToArray();
    }
}
