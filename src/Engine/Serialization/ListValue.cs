/*
 * Stores a List by sizing it in Prepare and letting ListElements work on its span. The fill flag
 * decides about identity: with it the present list object is kept and refilled, and null counts as
 * empty; without it a new list is made and null stays null.
 */
using System.Collections.Generic;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Engine;

sealed class ListValue<T>(bool fill) : StoredValue<List<T>?>
{
    ListElements<T>? _elements;

    // Found at the first use: an element type may hold lists of itself.
    ListElements<T> Elements => _elements ??= new ListElements<T>();

    internal override void Copy(in List<T>? from, ref List<T>? to, CopyContext context)
    {
        if (from == null && !fill)
        {
            to = null;
            return;
        }
        List<T> list = Prepare(ref to, from?.Count ?? 0);
        Elements.Copy(CollectionsMarshal.AsSpan(from), CollectionsMarshal.AsSpan(list), context);
    }

    internal override void Read(JsonElement json, ref List<T>? target, ReadContext context)
    {
        if (json.ValueKind == JsonValueKind.Null && !fill)
        {
            target = null;
            return;
        }
        // With fill, JSON null asks for 0 elements, and the empty span keeps ListElements from
        // enumerating it.
        List<T> list = Prepare(ref target, json.ValueKind == JsonValueKind.Null ? 0 : json.GetArrayLength());
        Elements.Read(json, CollectionsMarshal.AsSpan(list), context);
    }

    internal override void Write(in List<T>? source, Utf8JsonWriter writer, WriteContext context)
    {
        if (source == null) writer.WriteNullValue();
        else Elements.Write(CollectionsMarshal.AsSpan(source), writer, context);
    }

    /// <summary>A new list, because the present one may be a default that others share.</summary>
    List<T> Prepare(ref List<T>? target, int count)
    {
        if (!fill || target == null) target = new List<T>(count);
        target.Clear();
        CollectionsMarshal.SetCount(target, count);
        // SetCount can expose what the storage held before. If [7, 8] is refilled and its first
        // element cannot be read, that element must be 0, not 7.
        CollectionsMarshal.AsSpan(target).Clear();
        return target;
    }
}
