using System;

namespace Engine;

/// <summary>Calls foreign code so that its failure is logged and stops nothing else.</summary>
static class Guard
{
    /// <param name="listener">Whose code it is, when the action only calls it.</param>
    internal static bool Run(Action action, Delegate? listener = null)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception failure)
        {
            Failures.Report(failure, listener ?? action);
            return false;
        }
    }
}
