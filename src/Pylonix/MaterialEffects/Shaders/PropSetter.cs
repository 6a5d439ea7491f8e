/*
 * Writes typed values to materials through one delegate per T, kept in a static field of the
 * generic class. The field is filled on first use from the table in PropSetterInit, which converts
 * types that a material has no setter for. Invoke then only checks and calls. SetInvoker can fill
 * the field only while it is empty, so it throws for types that the table covers.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Sets a value of type T on a material, without boxing it.</summary>
public static class PropSetter<T>
{
    /// <summary>
    /// For a class T the table gives the setter for object; the cast holds because Action is
    /// contravariant for reference types. A value type needs an entry of exactly its own type.
    /// </summary>
    static Action<Material, int, T>? s_invoke = (Action<Material, int, T>?)PropSetterInit.Find(typeof(T));

    /// <summary>Installs the function for another type.</summary>
    public static void SetInvoker(Action<Material, int, T> function) =>
        s_invoke = s_invoke == null ? function : throw new InvalidOperationException("Can't init twice");

    /// <summary>False when the material lacks the property, or there is no way for this type.</summary>
    public static bool Invoke(Material? material, int propertyId, T value)
    {
        if (s_invoke == null || material == null || !material.HasProperty(propertyId)) return false;
        s_invoke(material, propertyId, value);
        return true;
    }
}

/// <summary>
/// Not generic, so that the table is built once and not again for each T.
/// </summary>
static class PropSetterInit
{
    static readonly Dictionary<Type, Delegate> s_setters = [];

    static PropSetterInit()
    {
        Add<Vector2>(static (material, id, value) => material.SetVector(id, new Vector4(value.x, value.y, 0, 0)));
        Add<Vector3>(static (material, id, value) => material.SetVector(id, new Vector4(value.x, value.y, value.z, 0)));
        Add<Vector4>(static (material, id, value) => material.SetVector(id, value));
        Add<Quaternion>(static (material, id, value) => material.SetVector(id, new Vector4(value.x, value.y, value.z, value.w)));
        Add<Color>(static (material, id, value) => material.SetColor(id, value));
        // The bytes become floats before the division, so 51 gives 0.2 and 255 gives 1.
        Add<Color32>(static (material, id, value) => material.SetVector(id, new Vector4(value.r, value.g, value.b, value.a) / 255));
        Add<Matrix4x4>(static (material, id, value) => material.SetMatrix(id, value));
        Add<float>(static (material, id, value) => material.SetFloat(id, value));
        Add<double>(static (material, id, value) => material.SetFloat(id, (float)value));
        Add<int>(static (material, id, value) => material.SetInt(id, value));
        Add<uint>(static (material, id, value) => material.SetInt(id, (int)value));
        Add<short>(static (material, id, value) => material.SetInt(id, value));
        Add<ushort>(static (material, id, value) => material.SetInt(id, value));
        Add<byte>(static (material, id, value) => material.SetInt(id, value));
        Add<sbyte>(static (material, id, value) => material.SetInt(id, value));
        Add<char>(static (material, id, value) => material.SetInt(id, value));
        Add<long>(static (material, id, value) => material.SetInt(id, (int)value));
        Add<ulong>(static (material, id, value) => material.SetInt(id, (int)value));
        Add<bool>(static (material, id, value) => material.SetInt(id, value ? 1 : 0));
        // Used for all classes: a value that is no texture removes the texture.
        Add<object?>(static (material, id, value) => material.SetTexture(id, value as Texture));
    }

    /// <summary>
    /// An enum or a nullable value type is a value type without an entry, so it gets null, and
    /// Invoke returns false until SetInvoker supplies a function.
    /// </summary>
    internal static Delegate? Find(Type type) => s_setters.GetValueOrDefault(type.IsValueType ? type : typeof(object));

    /// <summary>
    /// Throws on a type that is already in the table, which would make the static constructor fail
    /// and with it each PropSetter.
    /// </summary>
    static void Add<T>(Action<Material, int, T> setter) => s_setters.Add(typeof(T), setter);
}
