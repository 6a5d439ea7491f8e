using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Logs what went wrong inside a component's own code, with the place of its object.</summary>
static class Failures
{
    static readonly ConditionalWeakTable<Component, string> s_lastRepeated = [];

    internal static void Report(Exception failure, Component component, string where) =>
        ConsoleLog.Write(LogType.Exception, Describe(failure, component, where), ConsoleLog.Describe(failure));

    /// <summary>For what is tried again in every frame: the same failure of the same component is told once.</summary>
    internal static void ReportOnce(Exception failure, Component component, string where)
    {
        string message = Describe(failure, component, where);
        if (s_lastRepeated.TryGetValue(component, out string? last) && last == message) return;
        s_lastRepeated.AddOrUpdate(component, message);
        ConsoleLog.Write(LogType.Exception, message, ConsoleLog.Describe(failure));
    }

    static string Describe(Exception failure, Component component, string where) =>
        $"{failure.GetType().Name}: {failure.Message}{Environment.NewLine}in {component.GetType().FullName}.{where} of {component.gameObject.Path}";

    /// <summary>A listener may be a method of a component, too.</summary>
    internal static void Report(Exception failure, Delegate listener)
    {
        if (listener.Target is Component component) Report(failure, component, listener.Method.Name);
        else Debug.LogException(failure);
    }
}
