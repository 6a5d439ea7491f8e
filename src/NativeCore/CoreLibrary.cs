using Engine;

namespace NativeCore;

/// <summary>
/// The native core library as a table of C functions. Callers find them by name, as they would in a shared library, and a shared
/// library of the same name goes before this table.
/// </summary>
public static partial class CoreLibrary
{
    public const string Name = "Morvek_NativeCore";

    public static void Register() => NativeModules.Register(Name, Functions);
}
