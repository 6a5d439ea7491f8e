using System;
using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Reads and writes a property or field of a component as up to four numbers.</summary>
sealed class PropertyAccess
{
    static readonly ConcurrentDictionary<(Type, string), PropertyAccess?> s_known = new();

    internal readonly Func<Component, Vector4> Read;
    internal readonly Action<Component, Vector4> Write;
    internal readonly bool IsRotation;

    PropertyAccess(Type type, string name)
    {
        var component = Expression.Parameter(typeof(Component));
        var numbers = Expression.Parameter(typeof(Vector4));
        MemberExpression member = Expression.PropertyOrField(Expression.Convert(component, type), name);
        Read = Expression.Lambda<Func<Component, Vector4>>(Expression.Call(typeof(PropertyAccess), nameof(Pack), [member.Type], member), component).Compile();
        Write = Expression.Lambda<Action<Component, Vector4>>(
            Expression.Assign(member, Expression.Call(typeof(PropertyAccess), nameof(Unpack), [member.Type], numbers)), component, numbers).Compile();
        IsRotation = member.Type == typeof(Quaternion);
    }

    /// <summary>Null when the class has no such property, or one that is no numbers; said once.</summary>
    internal static PropertyAccess? Of(Type type, string name) => s_known.GetOrAdd((type, name), static key =>
    {
        try
        {
            return new PropertyAccess(key.Item1, key.Item2);
        }
        catch (ArgumentException failure)
        {
            Debug.LogError($"'{key.Item2}' of {key.Item1.Name} cannot be animated: {failure.Message}");
            return null;
        }
    });

    static Vector4 Pack<T>(T value) where T : unmanaged
    {
        if (typeof(T) == typeof(int)) return new Vector4((int)(object)value, 0, 0, 0);
        if (typeof(T) == typeof(bool)) return new Vector4((bool)(object)value ? 1 : 0, 0, 0, 0);
        Vector4 numbers = default;
        Unsafe.As<Vector4, T>(ref numbers) = value;
        return numbers;
    }

    static T Unpack<T>(Vector4 numbers) where T : unmanaged
    {
        if (typeof(T) == typeof(int)) return (T)(object)(int)MathF.Round(numbers.x);
        if (typeof(T) == typeof(bool)) return (T)(object)(numbers.x > 0.5f);
        return Unsafe.As<Vector4, T>(ref numbers);
    }
}
