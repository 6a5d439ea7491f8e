using System;
using System.Globalization;
using System.Reflection;

namespace Morvek.Base;

/// <summary>Members of types by name, private ones too. Without an owner the static ones are meant.</summary>
static class MemberAccess
{
    public const BindingFlags Static = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static;
    public const BindingFlags Instance = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance;

    /// <summary>Looks into the base classes too, private methods included.</summary>
    public static MethodInfo? FindMethod(Type? type, string name, BindingFlags flags)
    {
        for (; type != null && type != typeof(object); type = type.BaseType)
            if (type.GetMethod(name, flags) is { } method) return method;
        return null;
    }

    public static bool TryGetValue(Type? type, string name, object? owner, out object? value)
    {
        BindingFlags flags = owner == null ? Static | BindingFlags.FlattenHierarchy : Instance;
        FieldInfo? field = type?.GetField(name, flags);
        PropertyInfo? property = field == null ? type?.GetProperty(name, flags) : null;
        value = field != null ? field.GetValue(owner) : property is { CanRead: true } ? property.GetValue(owner) : null;
        return field != null || property is { CanRead: true };
    }

    public static bool TrySetValue(Type? type, string name, object? value, object? owner)
    {
        BindingFlags flags = owner == null ? Static | BindingFlags.FlattenHierarchy : Instance;
        if (type?.GetField(name, flags) is { } field)
            return !field.IsLiteral && !field.IsInitOnly && TrySet(field.SetValue, owner, value, field.FieldType);
        return type?.GetProperty(name, flags) is { CanWrite: true } property && TrySet(property.SetValue, owner, value, property.PropertyType);
    }

    static bool TrySet(Action<object?, object?> set, object? owner, object? value, Type type)
    {
        try
        {
            set(owner, value);
            return true;
        }
        catch (ArgumentException)
        {
            return TrySetConverted(set, owner, value, type);
        }
    }

    static bool TrySetConverted(Action<object?, object?> set, object? owner, object? value, Type type)
    {
        try
        {
            set(owner, Convert.ChangeType(value, type, CultureInfo.InvariantCulture));
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }
}
