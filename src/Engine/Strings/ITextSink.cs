using System;

namespace Engine;

/// <summary>What a format string is written into.</summary>
internal interface ITextSink
{
    int Length { get; set; }
    void Append(ReadOnlySpan<char> text);
    void Append<T>(T value, ReadOnlySpan<char> format);
}
