using System;
using System.Collections.Generic;
using System.Runtime.ExceptionServices;

namespace Engine;

/// <summary>Calls methods of components by name. Components that do not have the method are passed over.</summary>
static class Messages
{
    /// <summary>To the components of one object. The first failure is thrown once all have been called.</summary>
    internal static void Send(GameObject target, string method, object? argument)
    {
        if (target.IsDestroyed || method == null) return;
        ExceptionDispatchInfo? first = null;
        List<Component> receivers = Scratch<Component>.Rent();
        receivers.AddRange(target.Components);
        foreach (Component receiver in receivers)
        {
            if (receiver.IsDestroyed || receiver.Class.FindMessage(method) is not { } message) continue;
            try
            {
                message.Call(receiver, argument);
            }
            catch (Exception failure)
            {
                first ??= ExceptionDispatchInfo.Capture(failure);
            }
        }
        Scratch<Component>.Return(receivers);
        first?.Throw();
    }

    /// <summary>To the components of an object, active or not, and of the active ones below it. Failures are logged and stay inside.</summary>
    internal static void Broadcast(GameObject target, string method)
    {
        if (target.IsDestroyed || method == null) return;
        List<Component> receivers = Scratch<Component>.Rent();
        receivers.AddRange(target.Components);
        foreach (Transform child in target.transform.Children) child.gameObject.AddComponentsInChildrenTo(inactive: false, receivers);
        foreach (Component receiver in receivers)
        {
            if (receiver.IsDestroyed || receiver.Class.FindMessage(method) is not { } message) continue;
            try
            {
                message.Call(receiver, null);
            }
            catch (Exception failure)
            {
                Failures.Report(failure, receiver, method);
            }
        }
        Scratch<Component>.Return(receivers);
    }
}
