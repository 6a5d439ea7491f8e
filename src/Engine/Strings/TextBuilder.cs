using System;
using Morvek.Generators;

namespace Engine;

/// <summary>
/// Builds a text in a buffer of the calling thread; value arguments are written straight into it. Any thread; dispose it, so that
/// the next one finds the buffer again.
/// </summary>
public ref partial struct TextBuilder : ITextSink, IDisposable
{
    ThreadBuffer<char> _buffer = new();

    public TextBuilder() { }

    public readonly ReadOnlySpan<char> Text => _buffer.Written;

    /// <summary>Can be made smaller, which cuts the text.</summary>
    public int Length
    {
        readonly get => _buffer.Length;
        set => _buffer.Length = (uint)value <= (uint)_buffer.Length ? value
            : throw new ArgumentOutOfRangeException(nameof(value), value, $"the text has {_buffer.Length} characters");
    }

    /// <summary>The next characters, for the caller to fill.</summary>
    internal Span<char> Take(int count) => _buffer.Take(count);

    public void Append(char c) => _buffer.Append(c);
    public void Append(ReadOnlySpan<char> text) => _buffer.Append(text);

    /// <summary>Appends the value's own text; nothing for null.</summary>
    public void Append<T>(T value, ReadOnlySpan<char> format = default)
    {
        if (!TextFormatters<T>.WritesInPlace(value))
        {
            _buffer.Append(TextFormatters<T>.Text(value, format));
            return;
        }
        int written;
        while (!TextFormatters<T>.TryWrite(value, _buffer.Free, out written, format)) _buffer.GrowFor(typeof(T));
        _buffer.Length += written;
    }

    /// <summary>Replaces <c>{0}</c>, <c>{0:f2}</c> by the argument; doubled braces give one. False, and nothing appended, when that fails.</summary>
    [Overloads(16)]
    public bool AppendFormat<T1>(string? format, T1 arg1) => FormatString.TryWrite(ref this, format, [FormatArgument<TextBuilder>.Of(ref arg1)]);

    /// <summary>The same with the arguments in an array; false when it is null.</summary>
    public bool AppendFormat(string? format, object?[]? arguments) => FormatString.TryWrite(ref this, format, arguments);

    public override readonly string ToString() => Text.ToString();

    public void Dispose() => _buffer.Release();

    /// <summary>From now on, values of exactly this type are written by <paramref name="formatter"/>.</summary>
    public static void RegisterFormatter<T>(TextFormatter<T> formatter) => TextFormatters<T>.Register(formatter);

    /// <summary>Writes a value as <see cref="Append{T}"/> does; false when it does not fit.</summary>
    public static bool TryFormat<T>(T value, Span<char> destination, out int written, ReadOnlySpan<char> format = default)
    {
        if (TextFormatters<T>.WritesInPlace(value)) return TextFormatters<T>.TryWrite(value, destination, out written, format);
        ReadOnlySpan<char> text = TextFormatters<T>.Text(value, format);
        bool fits = text.TryCopyTo(destination);
        written = fits ? text.Length : 0;
        return fits;
    }
}
