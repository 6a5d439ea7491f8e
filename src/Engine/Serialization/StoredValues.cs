/*
 * Picks the object that copies, reads and writes a field, going by the field's type. Of runs its
 * tests from the special to the general and the first match decides, with OfGeneric and OfPlain
 * taking what is left. StoredType asks once for each candidate field and leaves out those that get
 * null. Nothing is cached here, so each call makes a new object.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Finds how the values of a field's type are kept.</summary>
static class StoredValues
{
    /// <summary>Structs that documents write as an array of numbers, or as one number.</summary>
    static readonly Dictionary<Type, Type> s_numbers = new()
    {
        [typeof(Vector2)] = typeof(float), [typeof(Vector3)] = typeof(float), [typeof(Vector4)] = typeof(float),
        [typeof(Quaternion)] = typeof(float), [typeof(Color)] = typeof(float), [typeof(Rect)] = typeof(float),
        [typeof(Bounds)] = typeof(float), [typeof(Matrix4x4)] = typeof(float),
        [typeof(Vector2Int)] = typeof(int), [typeof(Vector3Int)] = typeof(int), [typeof(RectInt)] = typeof(int), [typeof(BoundsInt)] = typeof(int),
        [typeof(Color32)] = typeof(byte), [typeof(LayerMask)] = typeof(int), [typeof(char)] = typeof(ushort),
    };

    /// <summary>Null for what is not stored: maps, delegates, interfaces, handles and objects of the platform.</summary>
    /// <param name="fill">The field cannot be assigned: its list or object is filled where it is.</param>
    internal static StoredValue? Of(Type type, bool fill = false)
    {
        if (type == typeof(string)) return new TextValue();
        if (type == typeof(bool)) return new FlagValue();
        if (type.IsEnum) return Make(typeof(NumericValue<,>), type, type.GetEnumUnderlyingType());
        // Both count as primitive, so they must be turned away before the test for primitives
        // below.
        if (type == typeof(nint) || type == typeof(nuint)) return null;
        // Comes before the primitives because char is one too: here it is paired with ushort
        // instead of itself.
        if (s_numbers.TryGetValue(type, out Type? number)) return Make(typeof(NumericValue<,>), type, number);
        if (type.IsPrimitive) return Make(typeof(NumericValue<,>), type, type);
        if (type == typeof(AnimationCurve)) return new CurveValue();
        if (type == typeof(ColorGradient)) return new GradientValue();
        if (type.IsAssignableTo(typeof(EngineObject))) return Make(typeof(ReferenceValue<>), type);
        // Only one-dimensional arrays from zero match; an int[,] goes on to OfPlain, which refuses
        // it.
        if (type.IsSZArray) return IsStored(type.GetElementType()!) ? Make(typeof(ArrayValue<>), type.GetElementType()!) : null;
        if (type.IsGenericType) return OfGeneric(type, type.GetGenericTypeDefinition(), fill);
        return OfPlain(type, fill);
    }

    static StoredValue? OfGeneric(Type type, Type definition, bool fill)
    {
        Type argument = type.GenericTypeArguments[0];
        if (definition == typeof(List<>)) return IsStored(argument) ? Make(typeof(ListValue<>), argument, fill) : null;
        // A nullable is kept only if its value is: nint? gives null because nint does.
        if (definition == typeof(Nullable<>)) return Of(argument) != null ? Make(typeof(OptionalValue<>), argument) : null;
        return OfPlain(type, fill);
    }

    static StoredValue? OfPlain(Type type, bool fill)
    {
        // This builds the StoredType of the struct at once, which ends because no struct contains
        // itself by value. Classes below are not looked into, so they may refer to themselves.
        if (type.IsValueType) return type.IsByRefLike || type.IsPointer || StoredType.Of(type).Fields.Length == 0 ? null : Make(typeof(StructValue<>), type);
        if (!type.IsClass || type.IsPointer || type.IsFunctionPointer || type.IsArray) return null;
        if (type.IsAssignableTo(typeof(Delegate)) || IsOfPlatform(type)) return null;
        return Make(typeof(ObjectValue<>), type, fill);
    }

    // Element types are not looked into here: a struct may hold a list of itself.
    static bool IsStored(Type element)
    {
        // Calling Of instead would not end for a struct S with a List<S>: its StoredType asks for
        // the list, the list for S, and S for its StoredType again.
        if (element.IsValueType) return element != typeof(nint) && element != typeof(nuint);
        if (element.IsInterface || element.IsPointer) return false;
        // Lists need their own test, as their namespace is one of the platform's. So do arrays,
        // which report the namespace of their element: int[] is in System.
        return element == typeof(string) || element.IsArray || IsList(element) || !IsOfPlatform(element);
    }

    static bool IsList(Type type) => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>);

    /// <summary>
    /// The dot keeps a namespace such as Systems out; a type without a namespace does not count as
    /// the platform's.
    /// </summary>
    static bool IsOfPlatform(Type type) => type.Namespace is { } space && (space == "System" || space.StartsWith("System.", StringComparison.Ordinal));

    static StoredValue Make(Type definition, Type argument) => (StoredValue)Activator.CreateInstance(definition.MakeGenericType(argument))!;
    static StoredValue Make(Type definition, Type argument, Type second) =>
        (StoredValue)Activator.CreateInstance(definition.MakeGenericType(argument, second))!;
    /// <summary>
    /// The constructor is looked up at run time, so a definition passed here must have a public one
    /// that takes just a bool.
    /// </summary>
    static StoredValue Make(Type definition, Type argument, bool fill) => (StoredValue)Activator.CreateInstance(definition.MakeGenericType(argument), [fill])!;
}
