/*
 * Calls a component's method by its name through reflection, trying the object's own type first
 * and then each base type, so that the most derived declaration wins.
 */
using System;
using System.Reflection;

namespace Engine;

public abstract partial class Behaviour
{
    /// <summary>Null when there is no such method, or when it failed; a failure is logged.</summary>
    internal object? CallByName(string method, object? argument)
    {
        // Each type is asked for its own methods only, because a lookup on a derived type would
        // not return private methods of its bases.
        const BindingFlags declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        try
        {
            for (var type = GetType(); type != null; type = type.BaseType)
            {
                // Unwrapped, the method's own exception reaches the log. A method without
                // parameters drops the argument.
                if (type.GetMethod(method, declared) is { } found)
                    return found.Invoke(this, BindingFlags.DoNotWrapExceptions, null, found.GetParameters().Length == 0 ? null : [argument], null);
            }
            Debug.LogError($"{this}: there is no method '{method}' to call.");
        }
        catch (Exception failure)
        {
            Debug.LogException(failure);
        }
        return null;
    }
}
