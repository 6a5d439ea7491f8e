/*
 * Stores any unmanaged value that consists of equal numbers by viewing its memory as a span of
 * TNumber. Read and Write go through that view, so one class serves single numbers, enumerations
 * and structs. Parse and the private Write handle one number each and must agree on the text of
 * infinities and NaN.
 */
using System;
using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Engine;

/// <summary>A number, an enumeration, or a struct of equal numbers: one number in the text, or an array of them.</summary>
sealed class NumericValue<T, TNumber> : StoredValue<T> where T : unmanaged where TNumber : unmanaged, INumberBase<TNumber>
{
    /// <summary>
    /// A size above 0 lets ListElements copy whole spans at once instead of element by element.
    /// </summary>
    internal override int PlainSize => Unsafe.SizeOf<T>();

    internal override void Copy(in T from, ref T to, CopyContext context) => to = from;

    internal override void Read(JsonElement json, ref T target, ReadContext context)
    {
        // Parsing works on a local value, so that a bad number in the middle cannot leave the
        // target half changed.
        T read = target;
        Span<TNumber> numbers = Numbers(ref read);
        int count = json.ValueKind == JsonValueKind.Array ? json.GetArrayLength() : 1;
        // A struct of three floats has 12 / 4 = 3 numbers, so [1, 2] is refused. A single number
        // may also stand in an array of one.
        if (count != numbers.Length) throw new FormatException($"{numbers.Length} numbers expected, not {count}");
        if (json.ValueKind != JsonValueKind.Array) numbers[0] = Parse(json);
        else
        {
            int i = 0;
            foreach (JsonElement number in json.EnumerateArray()) numbers[i++] = Parse(number);
        }
        target = read;
    }

    internal override void Write(in T source, Utf8JsonWriter writer, WriteContext context)
    {
        T value = source;
        Span<TNumber> numbers = Numbers(ref value);
        if (numbers.Length > 1) writer.WriteStartArray();
        foreach (TNumber number in numbers) Write(number, writer);
        if (numbers.Length > 1) writer.WriteEndArray();
    }

    static Span<TNumber> Numbers(ref T value) => MemoryMarshal.Cast<T, TNumber>(new Span<T>(ref value));

    static TNumber Parse(JsonElement json)
    {
        // Without its quotes, a text such as "NaN" parses like a number. Numbers that TNumber
        // refuses are saturated below: 300 becomes 255 for a byte.
        ReadOnlySpan<byte> text = JsonMarshal.GetRawUtf8Value(json).Trim((byte)'"');
        if (TNumber.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out TNumber number)) return number;
        // Tools write whole numbers as "1.0" now and then.
        if (json.ValueKind == JsonValueKind.Number) return TNumber.CreateSaturating(json.GetDouble());
        throw new FormatException("number expected");
    }

    // JSON has no numbers for infinity and "not a number"; they stand as texts.
    static void Write(TNumber number, Utf8JsonWriter writer)
    {
        Span<byte> text = stackalloc byte[64];
        number.TryFormat(text, out int length, default, CultureInfo.InvariantCulture);
        if (TNumber.IsFinite(number)) writer.WriteRawValue(text[..length], skipInputValidation: true);
        else writer.WriteStringValue(text[..length]);
    }
}
