using System;
using System.Reflection;

namespace Engine;

/// <summary>What a stored listener is called with.</summary>
public enum ListenerArgument { OfEvent = 0, None = 1, Object = 2, Integer = 3, Number = 4, Text = 5, Flag = 6 }

/// <summary>A method call that is stored with the scene: target, method name and, unless it takes what the event hands over, a constant argument.</summary>
public sealed class StoredListener
{
    public EngineObject? target;
    public string method = "";
    public ListenerArgument argument;
    public EngineObject? objectValue;
    public double numberValue;
    public string textValue = "";

    /// <summary>A delegate for the event's own arguments, an <see cref="Action"/> for a constant one; null when the target has no such method.</summary>
    /// <param name="called">The target, or the component beside it that has the method: a scene's reference to an object leads to its transform.</param>
    internal Delegate? Bind(Type eventDelegate, Type[] eventArguments, out EngineObject? called)
    {
        called = target;
        if (!target) return null;
        if (Bind(called!, eventDelegate, eventArguments) is { } call) return call;
        foreach (Component beside in ((target as Component)?.gameObject ?? target as GameObject)?.GetComponents<Component>() ?? [])
        {
            called = beside;
            if (Bind(called, eventDelegate, eventArguments) is { } other) return other;
        }
        Debug.LogError($"{target} has no method '{method}' that fits the event, and no component beside it has one");
        return null;
    }

    Delegate? Bind(EngineObject called, Type eventDelegate, Type[] eventArguments)
    {
        // The search also finds methods that take a wider number or an object, to which the event cannot be bound.
        if (argument == ListenerArgument.OfEvent && Find(called, eventArguments) is { } own
            && Delegate.CreateDelegate(eventDelegate, called, own, throwOnBindFailure: false) is { } direct) return direct;
        object? constant = Constant;
        if (Find(called, constant == null ? [] : [constant.GetType()]) is not { } found) return null;
        object?[]? arguments = constant == null ? null : [constant];
        return (Action)(() => found.Invoke(called, BindingFlags.DoNotWrapExceptions, null, arguments, null));
    }

    object? Constant => argument switch
    {
        ListenerArgument.Object => objectValue,
        ListenerArgument.Integer => (int)numberValue,
        ListenerArgument.Number => (float)numberValue,
        ListenerArgument.Text => textValue,
        ListenerArgument.Flag => numberValue != 0,
        _ => null,
    };

    MethodInfo? Find(EngineObject called, Type[] arguments)
    {
        const BindingFlags declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (Type? level = called.GetType(); level != null; level = level.BaseType)
        {
            if (level.GetMethod(method ?? "", declared, arguments) is { } found) return found;
        }
        return null;
    }
}
