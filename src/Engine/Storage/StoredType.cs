using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Reflection;
using System.Text;

namespace Engine;

/// <summary>
/// The stored fields of a class or struct in the order of their declaration, those of the base first:
/// public ones, and private ones marked <see cref="StoredAttribute"/>. In the engine's own types properties count like public fields.
/// </summary>
sealed partial class StoredType
{
    const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly ConcurrentDictionary<Type, StoredType> s_known = new();

    internal readonly Type Type;
    internal readonly StoredField[] Fields;

    StoredType(Type type)
    {
        Type = type;
        var stored = new List<FieldInfo>();
        var values = new List<StoredValue>();
        foreach (FieldInfo field in FindFields(type))
        {
            if (StoredValues.Of(field.FieldType, field.IsInitOnly) is not { } value) continue;
            stored.Add(field);
            values.Add(value);
        }
        int[] offsets = FieldOffsets.Measure(type, stored.ToArray());
        Fields = new StoredField[offsets.Length];
        for (int i = 0; i < offsets.Length; i++) Fields[i] = new StoredField(NameOf(stored[i]), offsets[i], values[i]);
        _steps = PlanCopy(Fields);
        (_beforeSave, _afterLoad) = (FindHook(type, BeforeSaveHook), FindHook(type, AfterLoadHook));
        if (!type.IsValueType && type.GetConstructor(Declared, []) is { } constructor) _constructor = constructor.MethodHandle.GetFunctionPointer();
    }

    internal static StoredType Of(Type type) =>
        s_known.TryGetValue(type, out StoredType? known) ? known : s_known.GetOrAdd(type, static type => new StoredType(type));

    /// <summary>Null when there is no such field. The hint is where the last search ended: texts mostly keep the order of the fields.</summary>
    internal StoredField? Find(ReadOnlySpan<byte> name, ref int hint)
    {
        for (int i = 0; i < Fields.Length; i++)
        {
            StoredField field = Fields[(hint + i) % Fields.Length];
            if (!name.SequenceEqual(field.Utf8Name)) continue;
            hint = (hint + i + 1) % Fields.Length;
            return field;
        }
        return null;
    }

    static List<FieldInfo> FindFields(Type type)
    {
        var fields = new List<FieldInfo>();
        for (Type? level = type; level != null && !IsEnd(level); level = level.BaseType)
        {
            int at = 0;
            foreach (FieldInfo field in level.GetFields(Declared))
            {
                if (IsStored(field)) fields.Insert(at++, field);
            }
        }
        return fields;
    }

    // What these classes hold themselves is written by whoever stores the whole object.
    static bool IsEnd(Type level) =>
        level == typeof(Component) || level == typeof(Behaviour) || level == typeof(DataAsset) || level == typeof(EngineObject)
        || level == typeof(object) || level == typeof(ValueType);

    static bool IsStored(FieldInfo field)
    {
        if (field.IsDefined(typeof(NotStoredAttribute))) return false;
        if (field.IsDefined(typeof(StoredAttribute))) return true;
        if (field.IsInitOnly) return false;
        return field.IsPublic || IsEngineProperty(field);
    }

    static bool IsEngineProperty(FieldInfo field) =>
        PropertyName(field) is { } name && field.DeclaringType!.Assembly == typeof(StoredType).Assembly
        && field.DeclaringType.GetProperty(name, Declared) is { GetMethod.IsPublic: true, SetMethod.IsPublic: true };

    /// <summary>Null for a field that the compiler did not make for a property.</summary>
    static string? PropertyName(FieldInfo field) =>
        field.Name.StartsWith('<') && field.Name.EndsWith(">k__BackingField", StringComparison.Ordinal) ? field.Name[1..field.Name.IndexOf('>')] : null;

    /// <summary>Private fields of the engine go by the name of the property in front of them.</summary>
    static byte[] NameOf(FieldInfo field)
    {
        string name = PropertyName(field) ?? field.Name;
        bool own = field.DeclaringType!.Assembly == typeof(StoredType).Assembly;
        return Encoding.UTF8.GetBytes(own ? name.TrimStart('_') : name);
    }
}
