using System;

namespace Engine;

/// <summary>Calls foreign code so that its failure is logged and stops nothing else.</summary>
static class Guard
{
    internal static void Run(Action action)
    {
        try
        {
            action();
        }
        catch (Exception failure)
        {
            Failures.Report(failure, action);
        }
    }
}
