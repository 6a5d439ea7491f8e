using System;

namespace Engine;

/// <summary>Calls foreign code so that its failure is logged and stops nothing else.</summary>
static class Guard
{
    internal static bool Run(Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception failure)
        {
            Debug.LogException(failure);
            return false;
        }
    }
}
