using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Calls listeners of the callback components: what escapes from them must not reach the engine. The events come by reference, since
/// listeners may leave while they are called.
/// </summary>
static class CallbackGuard
{
    internal static void Call(ref BetterEvent<GameObject> listeners, GameObject target)
    {
        if (listeners.count == 0) return;
        try
        {
            listeners.Invoke(target);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    /// <summary>For callbacks in the middle of a picture, where a log line per camera and frame would bury everything else.</summary>
    internal static void CallQuietly(ref BetterEvent<GameObject> listeners, GameObject target)
    {
        if (listeners.count == 0) return;
        try
        {
            listeners.Invoke(target);
        }
        catch (Exception)
        {
        }
    }

    internal static void Quietly(Action? action)
    {
        try
        {
            action?.Invoke();
        }
        catch (Exception)
        {
        }
    }
}
