using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Core;

partial class TypeHelper
{
    /// <summary>Any name may become a namespace with the next module that is loaded.</summary>
    public static bool IsNamespaceExists(string name) => true;

    /// <summary>Only the direct base counts.</summary>
    public static bool IsBaseOn(Type type, Type parentType) => type.BaseType == parentType;

    public static string ToGenericTypeString(Type type) => TypeExtensions.ToGenericTypeString(type);

    public static string LinkNamespace(string[]? parts) => parts == null ? "" : string.Join('.', parts);
    public static string LinkNamespace(List<string>? parts) => parts == null ? "" : string.Join('.', parts);

    /// <summary>Cuts at every dot, also at one inside of generic brackets.</summary>
    /// <param name="namespaces">Null when there is no dot.</param>
    public static string RemoveNamespace(string name, out List<string>? namespaces)
    {
        namespaces = SplitNamespace(name);
        return name[(name.LastIndexOf('.') + 1)..];
    }

    /// <summary>Null for a type without a namespace.</summary>
    public static string[]? GetNamespaceList(Type type) => type.Namespace?.Split('.');

    /// <summary>The parts before the last one, up to the first generic bracket. Null when there are none.</summary>
    public List<string>? GetNamespaceList(string name)
    {
        int end = name.AsSpan().IndexOfAny(m_genericTagChars);
        return SplitNamespace(end < 0 ? name : name[..end]);
    }

    static List<string>? SplitNamespace(string name)
    {
        int last = name.LastIndexOf('.');
        return last < 0 ? null : [.. name[..last].Split('.')];
    }
}
