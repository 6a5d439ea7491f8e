using System;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Base;

/// <summary>Runs the static initialisers of the base library in their order, before anything uses it.</summary>
public static class BaseLibrary
{
    /// <summary>Classes whose static initialisers need one another, or that install hooks, in the order they run in.</summary>
    static readonly Type[] s_first =
    [
        typeof(Utils),
        typeof(UDebug),
        typeof(LogFile),
        typeof(ULogFile.Shared),
        typeof(SimplePoolSweeper),
        typeof(TypeIDDatabase),
        typeof(SValue.Reader<int>),
        typeof(SValue.Writer<int>),
        typeof(Dataset.Value),
        typeof(Dataset),
        typeof(Dataset.Reader<int>),
        typeof(Dataset.Writer<int>),
    ];

    /// <summary>
    /// Runs these initialisers on the calling thread. The host calls it on the main thread before anything else: two threads that
    /// met in them later could see classes that are only half set up.
    /// </summary>
    [StartupHook(StartupPhase.ModulesLoaded, int.MinValue)]
    public static void Boot()
    {
        foreach (Type type in s_first) RuntimeHelpers.RunClassConstructor(type.TypeHandle);
    }
}
