using System;
using System.Text;
using Morvek.Generators;

namespace Engine;

/// <summary><see cref="TextBuilder"/> for UTF-8.</summary>
public ref partial struct Utf8TextBuilder : ITextSink, IDisposable
{
    ThreadBuffer<byte> _buffer = new();

    public Utf8TextBuilder() { }

    public readonly ReadOnlySpan<byte> Text => _buffer.Written;

    /// <summary>Can be made smaller, which cuts the text.</summary>
    public int Length
    {
        readonly get => _buffer.Length;
        set => _buffer.Length = (uint)value <= (uint)_buffer.Length ? value
            : throw new ArgumentOutOfRangeException(nameof(value), value, $"the text has {_buffer.Length} bytes");
    }

    public void Append(ReadOnlySpan<byte> utf8) => _buffer.Append(utf8);

    public void Append(ReadOnlySpan<char> text)
    {
        int written;
        while (!Encoding.UTF8.TryGetBytes(text, _buffer.Free, out written)) _buffer.Grow(text.Length);
        _buffer.Length += written;
    }

    /// <summary>Appends the value's own text; nothing for null.</summary>
    public void Append<T>(T value, ReadOnlySpan<char> format = default)
    {
        if (Utf8TextFormatters<T>.WritesInPlace(value))
        {
            int written;
            while (!Utf8TextFormatters<T>.TryWrite(value, _buffer.Free, out written, format)) _buffer.GrowFor(typeof(T));
            _buffer.Length += written;
            return;
        }
        if (!TextFormatters<T>.WritesInPlace(value))
        {
            Append(TextFormatters<T>.Text(value, format).AsSpan());
            return;
        }
        using var text = new TextBuilder();
        text.Append(value, format);
        Append(text.Text);
    }

    /// <summary>Replaces <c>{0}</c>, <c>{0:f2}</c> by the argument; doubled braces give one. False, and nothing appended, when that fails.</summary>
    [Overloads(16)]
    public bool AppendFormat<T1>(string? format, T1 arg1) => FormatString.TryWrite(ref this, format, [FormatArgument<Utf8TextBuilder>.Of(ref arg1)]);

    /// <summary>The same with the arguments in an array; false when it is null.</summary>
    public bool AppendFormat(string? format, object?[]? arguments) => FormatString.TryWrite(ref this, format, arguments);

    public override readonly string ToString() => Encoding.UTF8.GetString(Text);

    public void Dispose() => _buffer.Release();

    /// <summary>From now on, values of exactly this type are written by <paramref name="formatter"/>.</summary>
    public static void RegisterFormatter<T>(Utf8TextFormatter<T> formatter) => Utf8TextFormatters<T>.Register(formatter);

    /// <summary>Writes a value as <see cref="Append{T}"/> does; false when it does not fit.</summary>
    public static bool TryFormat<T>(T value, Span<byte> destination, out int written, ReadOnlySpan<char> format = default)
    {
        if (Utf8TextFormatters<T>.WritesInPlace(value)) return Utf8TextFormatters<T>.TryWrite(value, destination, out written, format);
        using var text = new TextBuilder();
        text.Append(value, format);
        return Encoding.UTF8.TryGetBytes(text.Text, destination, out written);
    }
}
