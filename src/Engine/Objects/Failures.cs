using System;

namespace Engine;

/// <summary>Logs what went wrong inside a component's own code, with the place of its object.</summary>
static class Failures
{
    internal static void Report(Exception failure, Component component, string where) =>
        Debug.LogException(new ComponentException(failure, $"{component.GetType().FullName}.{where} of {component.gameObject.Path}"));

    /// <summary>Reads like the failure itself, with one more line of text.</summary>
    sealed class ComponentException(Exception failure, string place) : Exception($"{failure.GetType().Name}: {failure.Message}\n  in {place}", failure.InnerException)
    {
        public override string? StackTrace => failure.StackTrace;
    }
}
