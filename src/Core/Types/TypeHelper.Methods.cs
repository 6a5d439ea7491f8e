using System;
using System.Collections.Generic;
using System.Reflection;

namespace Morvek.Core;

partial class TypeHelper
{
    /// <summary>
    /// The first method that fits what a signature names. Without argument types that is the first of its name, whatever it takes.
    /// </summary>
    public MethodInfo? SelectMethod(
        IEnumerable<MethodInfo>? methods, string? methodName, string? returnTypeName, List<string>? argName, List<string>? tArgName)
    {
        if (methods == null || string.IsNullOrEmpty(methodName)) return null;
        Type? returnType = null;
        if (!string.IsNullOrEmpty(returnTypeName) && (returnType = ParseFullTypeName(returnTypeName)?.type) == null) return null;
        if (!TryParseAll(argName, out Type[]? arguments) || !TryParseAll(tArgName, out Type[]? genericArguments)) return null;

        foreach (MethodInfo method in methods)
        {
            if (method.Name == methodName && Close(method, genericArguments) is { } closed
                && (returnType == null || closed.ReturnType == returnType) && Takes(closed, arguments)) return closed;
        }
        return null;
    }

    /// <param name="types">Null when there are no names.</param>
    bool TryParseAll(List<string>? names, out Type[]? types)
    {
        types = null;
        if (names is not { Count: > 0 }) return true;
        var found = new Type[names.Count];
        for (int i = 0; i < found.Length; i++)
        {
            if (ParseFullTypeName(names[i]) is not { } holder) return false;
            found[i] = holder.type;
        }
        types = found;
        return true;
    }

    /// <summary>Null when the method cannot take these generic arguments, or needs some.</summary>
    static MethodInfo? Close(MethodInfo method, Type[]? genericArguments)
    {
        if (!method.IsGenericMethodDefinition) return genericArguments == null ? method : null;
        if (genericArguments == null || method.GetGenericArguments().Length != genericArguments.Length) return null;
        try
        {
            return method.MakeGenericMethod(genericArguments);
        }
        catch (ArgumentException)
        {
            return null;
        }
    }

    static bool Takes(MethodInfo method, Type[]? arguments)
    {
        if (arguments == null) return true;
        ParameterInfo[] parameters = method.GetParameters();
        if (parameters.Length != arguments.Length) return false;
        for (int i = 0; i < arguments.Length; i++)
        {
            if (parameters[i].ParameterType != arguments[i]) return false;
        }
        return true;
    }
}
