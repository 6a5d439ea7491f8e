using System;
using System.Runtime.CompilerServices;
using System.Text.Json;

namespace Engine;

/// <summary>A plain object that belongs to the one that refers to it; the text names its class when that is a derived one.</summary>
sealed class ObjectValue<T>(bool fill) : StoredValue<T?> where T : class
{
    internal override void Copy(in T? from, ref T? to, CopyContext context)
    {
        if (from == null)
        {
            if (!fill) to = null;
            return;
        }
        if (context.FindValue(from) is T known && !fill)
        {
            to = known;
            return;
        }
        // A list whose items hold the next one may be longer than the stack is deep.
        RuntimeHelpers.EnsureSufficientExecutionStack();
        StoredType type = StoredType.Of(from.GetType());
        if (type.IsEmpty && type.Type == typeof(T)) return;
        type.BeforeSave(from);
        T copy = fill && to?.GetType() == type.Type ? to : (T)type.Create();
        context.Add((object)from, copy);
        type.Copy(from, copy, context);
        type.AfterLoad(copy);
        to = copy;
    }

    internal override void Read(JsonElement json, ref T? target, ReadContext context)
    {
        if (json.ValueKind == JsonValueKind.Null)
        {
            if (!fill) target = null;
            return;
        }
        // An object that stays has the fields of its own class, whatever class the text names.
        T? kept = fill ? target : null;
        StoredType type = StoredType.Of(kept?.GetType() ?? FindClass(json, context));
        T read = kept ?? (T)type.Create();
        type.Read(json, ref FieldOffsets.Data(read), context);
        type.AfterLoad(read);
        target = read;
    }

    internal override void Write(in T? source, Utf8JsonWriter writer, WriteContext context)
    {
        // An object that contains itself would be written without end.
        if (source == null || !context.Enter(source))
        {
            writer.WriteNullValue();
            return;
        }
        StoredType type = StoredType.Of(source.GetType());
        type.BeforeSave(source);
        writer.WriteStartObject();
        if (source.GetType() != typeof(T)) writer.WriteString("t"u8, TypeNames.Of(source.GetType()));
        type.WriteFields(ref FieldOffsets.Data(source), writer, context);
        writer.WriteEndObject();
        context.Leave();
    }

    static Type FindClass(JsonElement json, ReadContext context)
    {
        if (!json.TryGetProperty("t"u8, out JsonElement name)) return typeof(T);
        int hint = 0;
        // A class may have a field of that name itself.
        if (!typeof(T).IsAbstract && StoredType.Of(typeof(T)).Find("t"u8, ref hint) != null) return typeof(T);
        return context.FindType(name.GetString() ?? "", typeof(T));
    }
}
