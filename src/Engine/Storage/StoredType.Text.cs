/*
 * Creates objects of a stored type and moves their fields between memory and JSON. Read looks up
 * each property by name and fills the field at its offset. WriteFields emits only the properties,
 * so the caller must open and close the JSON object around it.
 */
using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Engine;

sealed unsafe partial class StoredType
{
    readonly nint _constructor;

    /// <summary>Nothing of it would outlast a save.</summary>
    internal bool IsEmpty => Fields.Length == 0 && !HasHooks;

    internal object Create()
    {
        // This runs no constructor, so the parameterless one, if there is any, is called on the
        // result.
        object created = RuntimeHelpers.GetUninitializedObject(Type);
        if (_constructor != 0) ((delegate*<object, void>)_constructor)(created);
        return created;
    }

    /// <summary>Fields that the text does not name keep their values, and so do those for which it holds something else.</summary>
    internal void Read(JsonElement json, ref byte target, ReadContext context)
    {
        // With three fields, a match at index 2 wraps the hint to 0.
        int hint = 0;
        foreach (JsonProperty property in json.EnumerateObject())
        {
            // Raw bytes are compared, so a name written with escapes is skipped as unknown.
            if (Find(JsonMarshal.GetRawUtf8PropertyName(property), ref hint) is not { } field) continue;
            try
            {
                field.Value.Read(property.Value, ref Unsafe.Add(ref target, field.Offset), context);
            }
            catch (Exception failure)
            {
                context.Report($"{Type.Name}.{property.Name} keeps its default: {failure.Message}");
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
