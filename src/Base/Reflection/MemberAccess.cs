using System;
using System.Globalization;
using System.Linq;
using System.Reflection;

namespace Morvek.Base;

/// <summary>Members of types by name, private ones too. Without an owner the static ones are meant.</summary>
static class MemberAccess
{
    public const BindingFlags Static = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static;
    public const BindingFlags Instance = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance;

    /// <summary>Looks into the base classes too, private methods included. Of several with that name it is the one that takes the arguments.</summary>
    public static MethodInfo? FindMethod(Type? type, string name, BindingFlags flags, object?[]? arguments)
    {
        for (; type != null && type != typeof(object); type = type.BaseType)
            if (FindDeclared(type, name, flags, arguments ?? []) is { } method) return method;
        return null;
    }

    static MethodInfo? FindDeclared(Type type, string name, BindingFlags flags, object?[] arguments)
    {
        try
        {
            return type.GetMethod(name, flags);
        }
        catch (AmbiguousMatchException)
        {
            bool Fits(MethodInfo method) => method.Name == name && !method.ContainsGenericParameters && method.GetParameters().Length == arguments.Length;
            MethodInfo[] fitting = Array.FindAll(type.GetMethods(flags), Fits);
            try
            {
                return fitting.Length < 2 ? fitting.FirstOrDefault()
                    : Type.DefaultBinder.BindToMethod(flags, fitting, ref arguments, null, null, null, out _) as MethodInfo;
            }
            catch (Exception e) when (e is MissingMethodException or AmbiguousMatchException)
            {
                return null;
            }
        }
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
            set(owner, ToType(value, Nullable.GetUnderlyingType(type) ?? type));
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }

    static object? ToType(object? value, Type type) =>
        !type.IsEnum ? Convert.ChangeType(value, type, CultureInfo.InvariantCulture)
        : value is string name ? Enum.Parse(type, name, ignoreCase: true)
        : Enum.ToObject(type, value!);
}
