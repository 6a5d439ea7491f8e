using System;

namespace Engine;

/// <summary>Logs what went wrong inside a component's own code, with the place of its object.</summary>
static class Failures
{
    internal static void Report(Exception failure, Component component, string where) => ConsoleLog.Write(
        LogType.Exception,
        $"{failure.GetType().Name}: {failure.Message}{Environment.NewLine}in {component.GetType().FullName}.{where} of {component.gameObject.Path}",
        ConsoleLog.Describe(failure));

    /// <summary>A listener may be a method of a component, too.</summary>
    internal static void Report(Exception failure, Delegate listener)
    {
        if (listener.Target is Component component) Report(failure, component, listener.Method.Name);
        else Debug.LogException(failure);
    }
}
