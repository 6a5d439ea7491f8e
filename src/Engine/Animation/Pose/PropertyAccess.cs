using System;
using System.Collections.Concurrent;
using System.Collections.Frozen;
using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Reads and writes a property or field of a component as up to four numbers.</summary>
sealed class PropertyAccess
{
    static readonly ConcurrentDictionary<(Type, string), PropertyAccess?> s_known = new();

    /// <summary>Kinds that are one to four floats and nothing else: they are copied as they lie in memory.</summary>
    static readonly FrozenSet<Type> s_floats =
        FrozenSet.Create(typeof(float), typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion), typeof(Color), typeof(Rect));

    internal readonly Func<Component, Vector4> Read;
    internal readonly Action<Component, Vector4> Write;
    internal readonly bool IsRotation;

    PropertyAccess(Type type, string name)
    {
        var component = Expression.Parameter(typeof(Component));
        var numbers = Expression.Parameter(typeof(Vector4));
        MemberExpression member = Expression.PropertyOrField(Expression.Convert(component, type), name);
        // Enumerations are animated as their numbers.
        Type kind = member.Type.IsEnum ? Enum.GetUnderlyingType(member.Type) : member.Type == typeof(LayerMask) ? typeof(int) : member.Type;
        (string pack, string unpack) = s_floats.Contains(kind) ? (nameof(Pack), nameof(Unpack))
            : kind == typeof(bool) ? (nameof(PackFlag), nameof(UnpackFlag))
            : kind.IsPrimitive && kind != typeof(char) ? (nameof(PackNumber), nameof(UnpackNumber))
            : throw new ArgumentException($"{kind.Name} is neither a number nor made of up to four");
        Type[] arguments = kind == typeof(bool) ? [] : [kind];
        Expression read = Expression.Call(typeof(PropertyAccess), pack, arguments, Expression.Convert(member, kind));
        Expression written = Expression.Convert(Expression.Call(typeof(PropertyAccess), unpack, arguments, numbers), member.Type);
        Read = Expression.Lambda<Func<Component, Vector4>>(read, component).Compile();
        Write = Expression.Lambda<Action<Component, Vector4>>(Expression.Assign(member, written), component, numbers).Compile();
        IsRotation = kind == typeof(Quaternion);
    }

    /// <summary>Null when the class has no such property, or one that does not consist of numbers; the log says so once.</summary>
    internal static PropertyAccess? Of(Type type, string name) => s_known.GetOrAdd((type, name), static key =>
    {
        try
        {
            return new PropertyAccess(key.Item1, key.Item2);
        }
        catch (Exception failure) when (failure is ArgumentException or AmbiguousMatchException)
        {
            Debug.LogError($"'{key.Item2}' of {key.Item1.Name} cannot be animated: {failure.Message}");
            return null;
        }
    });

    static Vector4 Pack<T>(T value) where T : unmanaged
    {
        Vector4 numbers = default;
        Unsafe.As<Vector4, T>(ref numbers) = value;
        return numbers;
    }

    static T Unpack<T>(Vector4 numbers) where T : unmanaged => Unsafe.As<Vector4, T>(ref numbers);

    static Vector4 PackFlag(bool value) => new(value ? 1 : 0, 0, 0, 0);

    static bool UnpackFlag(Vector4 numbers) => numbers.x > 0.5f;

    static Vector4 PackNumber<T>(T value) where T : INumberBase<T> => new(float.CreateSaturating(value), 0, 0, 0);

    /// <summary>Curves run between whole numbers, and past what the property can hold.</summary>
    static T UnpackNumber<T>(Vector4 numbers) where T : INumberBase<T> =>
        T.CreateSaturating(typeof(T) == typeof(double) ? numbers.x : MathF.Round(numbers.x));
}
