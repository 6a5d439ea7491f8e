using System;

namespace Engine;

/// <summary>Writes a value into <paramref name="destination"/>; false when it does not fit.</summary>
public delegate bool TextFormatter<T>(T value, Span<char> destination, out int written, ReadOnlySpan<char> format);

/// <summary>Writes a value as UTF-8 into <paramref name="destination"/>; false when it does not fit.</summary>
public delegate bool Utf8TextFormatter<T>(T value, Span<byte> destination, out int written, ReadOnlySpan<char> format);
