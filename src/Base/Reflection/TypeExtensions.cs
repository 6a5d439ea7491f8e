using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Morvek.Base;

/// <summary>Names and facts of types, for set-up and diagnostics.</summary>
public static class TypeExtensions
{
    /// <summary>The name as it is written in code, as in "Dictionary&lt;String,List&lt;Int32&gt;&gt;".</summary>
    public static string ToGenericTypeString(this Type t)
    {
        if (!t.IsGenericType) return t.Name;
        string name = t.GetGenericTypeDefinition().Name;
        int mark = name.IndexOf('`');
        return $"{(mark > 0 ? name[..mark] : name)}<{string.Join(',', t.GetGenericArguments().Select(ToGenericTypeString))}>";
    }

    /// <summary>By classes only; an interface does not count.</summary>
    public static bool IsSameOrSubclassOf(this Type potentialDescendant, Type potentialBase) =>
        potentialDescendant.IsSubclassOf(potentialBase) || potentialDescendant == potentialBase;

    public static bool IsSameOrSubclass(this Type potentialDescendant, Type potentialBase) => potentialDescendant.IsSameOrSubclassOf(potentialBase);

    /// <summary>The values of the public constants that are declared as a T, inherited ones included.</summary>
    public static List<T> GetAllPublicConstantValues<T>(this Type type) =>
    [
        .. type.GetFields(BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)
            .Where(static field => field.IsLiteral && field.FieldType == typeof(T))
            .Select(static field => (T)field.GetRawConstantValue()!),
    ];
}
