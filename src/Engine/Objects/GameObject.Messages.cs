using System;
using System.Collections.Generic;
using System.Runtime.ExceptionServices;

namespace Engine;

public sealed partial class GameObject
{
    /// <summary>Calls every component of this object that has the method. The first failure is thrown once all have been called.</summary>
    public void SendMessage(string method, object? argument = null)
    {
        if (IsDestroyed || method == null) return;
        ExceptionDispatchInfo? first = null;
        List<Component> receivers = Scratch<Component>.Rent();
        receivers.AddRange(Components);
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

    /// <summary>Calls every component of this object and of the active ones below it that has the method. Failures are logged and stay inside.</summary>
    public void Broadcast(string method)
    {
        if (IsDestroyed || method == null) return;
        List<Component> receivers = Scratch<Component>.Rent();
        receivers.AddRange(Components);
        foreach (Transform child in _transform.Children) child.gameObject.AddComponentsInChildrenTo(inactive: false, receivers);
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

    /// <summary>Calls the woken components of this object, enabled or not.</summary>
    internal void Call(Callback callback)
    {
        for (int i = 0, left = _componentCount; left > 0 && i < _componentCount; left--)
        {
            Component receiver = _components[i];
            if (receiver.IsAwake) receiver.Call(callback);
            if (IsAt(receiver, i)) i++;
        }
    }

    /// <summary>Calls the components of this object that take part.</summary>
    internal void Call<T>(Callback callback, T argument)
    {
        for (int i = 0, left = _componentCount; left > 0 && i < _componentCount; left--)
        {
            Component receiver = _components[i];
            if (receiver.TakesPart) receiver.Call(callback, argument);
            if (IsAt(receiver, i)) i++;
        }
    }

    /// <summary>False when its callback destroyed it: the next component has come to its place.</summary>
    bool IsAt(Component component, int index) => index < _componentCount && ReferenceEquals(_components[index], component);
}
