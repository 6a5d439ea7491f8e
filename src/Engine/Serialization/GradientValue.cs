/*
 * Stores a ColorGradient as its mode and two lists of number rows, one for colors and one for
 * alphas, which a shared ArrayValue of float arrays reads and writes. Read and Write must keep the
 * same order within a row, with the time last.
 */
using System;
using System.Text.Json;

namespace Engine;

/// <summary>{mode, colors: [[r, g, b, time]], alphas: [[alpha, time]]}</summary>
sealed class GradientValue : StoredValue<ColorGradient?>
{
    static readonly ArrayValue<float[]> s_rows = new();

    internal override void Copy(in ColorGradient? from, ref ColorGradient? to, CopyContext context)
    {
        // A gradient that source and target already share stays shared instead of being replaced
        // by an equal one.
        if (ReferenceEquals(from, to)) return;
        to = from == null ? null : new ColorGradient { mode = from.mode, colorKeys = from.colorKeys, alphaKeys = from.alphaKeys };
    }

    internal override void Read(JsonElement json, ref ColorGradient? target, ReadContext context)
    {
        if (json.ValueKind == JsonValueKind.Null)
        {
            target = null;
            return;
        }
        float[][]? colors = null, alphas = null;
        // Both lists are required and read before the target is assigned, so a missing or faulty
        // one throws and leaves the present gradient in place.
        s_rows.Read(json.GetProperty("colors"u8), ref colors!, context);
        s_rows.Read(json.GetProperty("alphas"u8), ref alphas!, context);
        // A color row [1, 0.5, 0, 0.25] becomes the opaque color (1, 0.5, 0) at time 0.25; an
        // alpha row [0.5, 1] becomes alpha 0.5 at time 1.
        target = new ColorGradient
        {
            mode = json.TryGetProperty("mode"u8, out JsonElement mode) ? (GradientMode)mode.GetInt32() : default,
            colorKeys = Array.ConvertAll(colors, row => new ColorKey(new Color(row[0], row[1], row[2], 1), row[3])),
            alphaKeys = Array.ConvertAll(alphas, row => new AlphaKey(row[0], row[1])),
        };
    }

    internal override void Write(in ColorGradient? source, Utf8JsonWriter writer, WriteContext context)
    {
        if (source == null)
        {
            writer.WriteNullValue();
            return;
        }
        writer.WriteStartObject();
        writer.WriteNumber("mode"u8, (int)source.mode);
        writer.WritePropertyName("colors"u8);
        s_rows.Write(Array.ConvertAll(source.colorKeys, key => new[] { key.color.r, key.color.g, key.color.b, key.time }), writer, context);
        writer.WritePropertyName("alphas"u8);
        s_rows.Write(Array.ConvertAll(source.alphaKeys, key => new[] { key.alpha, key.time }), writer, context);
        writer.WriteEndObject();
    }
}
