/*
 * Walks the invocation list of a delegate and calls each listener in its own try block, handing
 * what it throws to Failures together with the listener. Invoking the delegate as a whole would
 * stop at the first exception.
 */
using System;

namespace Engine;

/// <summary>Raises events so that a listener that fails is logged and the others still hear them.</summary>
static class Listeners
{
    internal static void Call<T>(Action<T>? listeners, T argument)
    {
        // Null listeners give an empty walk. Delegates are immutable, so subscribing or
        // unsubscribing meanwhile does not change it.
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(argument);
            }
            catch (Exception failure)
            {
                Failures.Report(failure, listener);
            }
        }
    }

    internal static void Call<T1, T2>(Action<T1, T2>? listeners, T1 first, T2 second)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(first, second);
            }
            catch (Exception failure)
            {
                Failures.Report(failure, listener);
            }
        }
    }
}
