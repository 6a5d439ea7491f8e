/*
 * Stores an AnimationCurve as its two wrap modes and one row of numbers per key, and leaves the
 * rows to a shared ArrayValue of float arrays. Read and Write must agree on the order within a
 * row, which ToKey takes apart again.
 */
using System;
using System.Linq;
using System.Text.Json;

namespace Engine;

/// <summary>{pre, post, keys: [[time, value, in, out, tangent mode]]}</summary>
sealed class CurveValue : StoredValue<AnimationCurve?>
{
    static readonly ArrayValue<float[]> s_rows = new();

    internal override void Copy(in AnimationCurve? from, ref AnimationCurve? to, CopyContext context)
    {
        // A default curve that all instances share stays the shared one: it is recognised by identity.
        if (ReferenceEquals(from, to)) return;
        to = from == null ? null : from.Copy();
    }

    internal override void Read(JsonElement json, ref AnimationCurve? target, ReadContext context)
    {
        if (json.ValueKind == JsonValueKind.Null)
        {
            target = null;
            return;
        }
        float[][]? rows = null;
        // The property must be present, or GetProperty throws. The curve is assigned only after
        // all rows are read, so a failure leaves the target as it was.
        s_rows.Read(json.GetProperty("keys"u8), ref rows!, context);
        target = new AnimationCurve(Array.ConvertAll(rows, ToKey)) { preWrapMode = Mode(json, "pre"u8), postWrapMode = Mode(json, "post"u8) };
    }

    internal override void Write(in AnimationCurve? source, Utf8JsonWriter writer, WriteContext context)
    {
        if (source == null)
        {
            writer.WriteNullValue();
            return;
        }
        writer.WriteStartObject();
        writer.WriteNumber("pre"u8, (int)source.preWrapMode);
        writer.WriteNumber("post"u8, (int)source.postWrapMode);
        writer.WritePropertyName("keys"u8);
        // The integer tangent mode becomes a float here to fit the row; ToKey casts it back.
        s_rows.Write(Array.ConvertAll(source.keys, key => new[] { key.time, key.value, key.inTangent, key.outTangent, key.tangentMode }), writer, context);
        writer.WriteEndObject();
    }

    /// <summary>
    /// Time and value are required, the rest falls back to 0: [0.5, 2] gives a key at time 0.5 with
    /// value 2, flat tangents and tangent mode 0.
    /// </summary>
    static Keyframe ToKey(float[] row) =>
        new(row[0], row[1], row.ElementAtOrDefault(2), row.ElementAtOrDefault(3)) { tangentMode = (int)row.ElementAtOrDefault(4) };

    static WrapMode Mode(JsonElement json, ReadOnlySpan<byte> name) => json.TryGetProperty(name, out JsonElement mode) ? (WrapMode)mode.GetInt32() : default;
}
