using System;
using System.Globalization;
using System.Reflection;

namespace Morvek.Base;

/// <remarks>
/// The Rflx operations reach members by name. What they do not find goes to the log, see <see cref="DisableRflxErrorScope"/>;
/// failures inside the member pass to the caller.
/// </remarks>
partial class Utils
{
    const BindingFlags Static = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static;
    const BindingFlags Instance = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance;

    /// <summary>The value of a static field or property.</summary>
    public static object? RflxGetValue(string typeName, string memberName, string? assemblyName = null)
    {
        if (TryGetValue(FindType(typeName, assemblyName), memberName, null, out object? value)) return value;
        ReportMissing($"RflxGetValue( \"{typeName}\", \"{memberName}\", \"{assemblyName}\" ) failed!");
        return null;
    }

    /// <summary>The value of a static member of the type, or without a type of a member of the owner.</summary>
    public static object? RflxGetValue(Type? type, string memberName, object? owner = null)
    {
        if (type != null) owner = null;
        if (TryGetValue(type ?? owner?.GetType(), memberName, owner, out object? value)) return value;
        ReportMissing($"RflxGetValue( \"{type?.FullName ?? "null"}\", \"{memberName}\", \"{owner ?? "null"}\" ) failed!");
        return null;
    }

    public static bool RflxSetValue(string typeName, string memberName, object? value, string? assemblyName = null) =>
        RflxSetValue(FindType(typeName, assemblyName), memberName, value);

    /// <summary>Sets a static member of the type, or without a type a member of the owner; converts the value when it has to.</summary>
    public static bool RflxSetValue(Type? type, string memberName, object? value, object? owner = null)
    {
        if (type != null) owner = null;
        if (TrySetValue(type ?? owner?.GetType(), memberName, value, owner)) return true;
        string call = $"RflxSetValue( \"{type?.FullName ?? "null"}\", \"{memberName}\", {value ?? "null"}";
        ReportMissing($"{call} ) failed!", $"{call}, {owner ?? "null"} ) failed!");
        return false;
    }

    public static object? RflxStaticCall(string typeName, string funcName, object?[]? parameters = null, string? assemblyName = null)
    {
        if (FindMethod(FindType(typeName, assemblyName), funcName, Static | BindingFlags.DeclaredOnly) is { } method)
            return method.Invoke(null, parameters);
        ReportMissing($"RflxStaticCall( \"{typeName}\", \"{funcName}\", {parameters?.ToString() ?? "null"}, \"{assemblyName}\" ) failed!");
        return null;
    }

    public static object? RflxStaticCall(Type? type, string funcName, object?[]? parameters = null)
    {
        if (FindMethod(type, funcName, Static | BindingFlags.DeclaredOnly) is { } method) return method.Invoke(null, parameters);
        ReportMissing($"RflxStaticCall( \"{type?.FullName ?? "null"}\", \"{funcName}\", {parameters?.ToString() ?? "null"} ) failed!");
        return null;
    }

    public static object? RflxCall(object? owner, string funcName, object?[]? parameters = null)
    {
        if (owner == null) return null;
        if (FindMethod(owner.GetType(), funcName, Instance) is { } method) return method.Invoke(owner, parameters);
        ReportMissing($"RflxCall( \"{owner.GetType().FullName}\", \"{funcName}\", {parameters?.ToString() ?? "null"} ) failed!");
        return null;
    }

    static MethodInfo? FindMethod(Type? type, string name, BindingFlags flags)
    {
        for (; type != null && type != typeof(object); type = type.BaseType)
            if (type.GetMethod(name, flags) is { } method) return method;
        return null;
    }

    static bool TryGetValue(Type? type, string name, object? owner, out object? value)
    {
        BindingFlags flags = owner == null ? Static | BindingFlags.FlattenHierarchy : Instance;
        FieldInfo? field = type?.GetField(name, flags);
        PropertyInfo? property = field == null ? type?.GetProperty(name, flags) : null;
        value = field != null ? field.GetValue(owner) : property is { CanRead: true } ? property.GetValue(owner) : null;
        return field != null || property is { CanRead: true };
    }

    static bool TrySetValue(Type? type, string name, object? value, object? owner)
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

    [ThreadStatic] static int _DisableReflectionErrorCheck;

    /// <summary>
    /// Around look-ups of members that may be missing: inside one scope a miss is a warning, inside two it is not reported. It
    /// counts for the calling thread.
    /// </summary>
    public struct DisableRflxErrorScope : IDisposable
    {
        int step;

        public DisableRflxErrorScope(bool condition)
        {
            step = condition ? 1 : 0;
            _DisableReflectionErrorCheck += step;
        }

        public void Dispose()
        {
            _DisableReflectionErrorCheck -= step;
            step = 0;
        }
    }

    static void ReportMissing(string error, string? warning = null)
    {
        if (_DisableReflectionErrorCheck > 1) return;
        if (_DisableReflectionErrorCheck == 0 && !UDebug.enabled) ULogFile.Shared.instance.LogError(error);
        else ULogFile.Shared.instance.LogWarning(warning ?? error);
    }
}
