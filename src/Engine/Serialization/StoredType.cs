using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json;

namespace Engine;

/// <summary>
/// The stored fields of a class or struct in the order of their declaration, those of the base first:
/// public ones, and private ones marked <see cref="StoredAttribute"/>. In the engine's own types properties count like public fields.
/// </summary>
sealed unsafe class StoredType
{
    const string BeforeSaveHook = "OnBeforeSerialize", AfterLoadHook = "OnAfterDeserialize";
    const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly ConcurrentDictionary<Type, StoredType> s_known = new();

    /// <summary>Beside the fields of an object, the name of its class.</summary>
    internal const string ObjectClass = "t";

    internal readonly Type Type;
    internal readonly StoredField[] Fields;

    readonly CopyStep[] _steps;

    // Methods of the type, 0 for one that it does not have.
    readonly nint _constructor, _beforeSave, _afterLoad;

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
        for (int i = 0; i < offsets.Length; i++) Fields[i] = new StoredField(stored[i], NameOf(stored[i]), offsets[i], values[i]);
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

    // The own fields of these base classes are stored with the object, not as fields.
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

    /// <summary>Copies all stored fields between two objects of this type.</summary>
    internal void Copy(object from, object to, CopyContext context) => Copy(ref FieldOffsets.Data(from), ref FieldOffsets.Data(to), context);

    internal void Copy(ref byte from, ref byte to, CopyContext context)
    {
        foreach (CopyStep step in _steps)
        {
            ref byte source = ref Unsafe.Add(ref from, step.Offset), target = ref Unsafe.Add(ref to, step.Offset);
            if (step.Value == null) Unsafe.CopyBlockUnaligned(ref target, ref source, (uint)step.Length);
            else step.Value.Copy(ref source, ref target, context);
        }
    }

    /// <summary>Every field is stored and plain, so that a value of this type is copied as it stands.</summary>
    internal int PlainSize(int size) => _steps is [{ Value: null, Offset: 0 } only] && only.Length == size ? size : 0;

    /// <summary>Plain fields that lie side by side are copied in one go.</summary>
    static CopyStep[] PlanCopy(StoredField[] fields)
    {
        var steps = new List<CopyStep>();
        var plain = new List<StoredField>();
        foreach (StoredField field in fields)
        {
            if (field.Value.PlainSize > 0) plain.Add(field);
            else steps.Add(new CopyStep(field.Offset, 0, field.Value));
        }
        plain.Sort((a, b) => a.Offset.CompareTo(b.Offset));
        for (int i = 0; i < plain.Count;)
        {
            int start = plain[i].Offset, end = start;
            for (; i < plain.Count && plain[i].Offset == end; i++) end += plain[i].Value.PlainSize;
            steps.Add(new CopyStep(start, end - start, null));
        }
        return [.. steps];
    }

    /// <summary>Without a value the bytes are copied as they are.</summary>
    readonly record struct CopyStep(int Offset, int Length, StoredValue? Value);

    internal bool HasHooks => _beforeSave != 0 || _afterLoad != 0;

    /// <summary>To be called before the fields are read, also for a copy.</summary>
    internal void BeforeSave(object target) => Call(_beforeSave, target, BeforeSaveHook);

    /// <summary>To be called once the fields have been written, also by a copy.</summary>
    internal void AfterLoad(object target) => Call(_afterLoad, target, AfterLoadHook);

    static void Call(nint hook, object target, string name)
    {
        if (hook == 0) return;
        try
        {
            ((delegate*<object, void>)hook)(target);
        }
        catch (Exception failure)
        {
            if (target is Component component) Failures.Report(failure, component, name);
            else Debug.LogException(new InvalidOperationException($"{target.GetType().FullName}.{name} failed: {failure.Message}", failure));
        }
    }

    static nint FindHook(Type type, string name)
    {
        if (type.IsValueType) return 0;
        for (Type? level = type; level != null; level = level.BaseType)
        {
            foreach (MethodInfo method in level.GetMethods(Declared))
            {
                // An interface that is implemented explicitly puts its own name in front.
                bool named = method.Name == name || method.Name.EndsWith($".{name}", StringComparison.Ordinal);
                if (named && !method.IsAbstract && method.GetParameters().Length == 0 && method.ReturnType == typeof(void))
                    return method.MethodHandle.GetFunctionPointer();
            }
        }
        return 0;
    }

    /// <summary>Without stored fields and hooks: there is nothing to copy or to write.</summary>
    internal bool IsEmpty => Fields.Length == 0 && !HasHooks;

    internal object Create()
    {
        object created = RuntimeHelpers.GetUninitializedObject(Type);
        if (_constructor != 0) ((delegate*<object, void>)_constructor)(created);
        return created;
    }

    /// <summary>Fields that the text does not name keep their values, and so do those for which it holds something else.</summary>
    internal void Read(JsonElement json, ref byte target, ReadContext context)
    {
        int hint = 0;
        foreach (JsonProperty property in json.EnumerateObject())
        {
            if (Find(JsonMarshal.GetRawUtf8PropertyName(property), ref hint) is not { } field)
            {
                if (context.KnowsAllFields && !property.NameEquals(ObjectClass)) context.Report($"{Type.Name} has no field '{property.Name}'");
                continue;
            }
            // Whoever reads an answer may want to see that something is missing in it.
            if (context.KnowsAllFields && property.Value.ValueKind == JsonValueKind.Null && !field.TakesNull)
            {
                context.Report($"{Type.Name}.{property.Name}: it cannot be null; the default stays");
                continue;
            }
            try
            {
                field.Value.Read(property.Value, ref Unsafe.Add(ref target, field.Offset), context);
            }
            catch (Exception failure)
            {
                context.Report($"{Type.Name}.{property.Name}: {failure.Message}; the default stays");
            }
        }
    }

    internal void WriteFields(ref byte source, Utf8JsonWriter writer, WriteContext context)
    {
        foreach (StoredField field in Fields)
        {
            writer.WritePropertyName(field.Utf8Name);
            field.Value.Write(ref Unsafe.Add(ref source, field.Offset), writer, context);
        }
    }
}
