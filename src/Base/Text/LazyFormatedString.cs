/*
 * Carries a format and its arguments as plain struct values and puts off building the text until
 * GetFormatedString or ToString is called. The non-generic struct wraps a finished text and offers
 * the factories; the generic ones, for one to five arguments, do the formatting and cache the
 * result in their text field. Since they are mutable structs, the cache belongs to the one
 * variable, or box, that was read.
 */
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A ready text, and the maker of texts that are formatted, or joined, only when somebody reads them.</summary>
public partial struct LazyFormatedString : ILazyFormatedString
{
    public string? text;

    public readonly string? GetFormatedString() => text;
    /// <summary>
    /// Null when the wrapped text is null, while the generic variants turn a null argument without
    /// a format into an empty text.
    /// </summary>
    public override readonly string? ToString() => text;

    public static LazyFormatedString Create(string? text) => new() { text = text };

    [Overloads(5)]
    public static LazyFormatedString<T1> Create<T1>(string? format, T1 arg1) => new(format, arg1);

    /// <summary>
    /// A null format is what marks a join: the arguments are then written one after another without
    /// a separator.
    /// </summary>
    public static LazyFormatedString<T1, T2> Concat<T1, T2>(T1 arg1, T2 arg2) => new(null, arg1, arg2);
    public static LazyFormatedString<T1, T2, T3> Concat<T1, T2, T3>(T1 arg1, T2 arg2, T3 arg3) => new(null, arg1, arg2, arg3);
    public static LazyFormatedString<T1, T2, T3, T4> Concat<T1, T2, T3, T4>(T1 arg1, T2 arg2, T3 arg3, T4 arg4) => new(null, arg1, arg2, arg3, arg4);
    public static LazyFormatedString<T1, T2, T3, T4, T5> Concat<T1, T2, T3, T4, T5>(T1 arg1, T2 arg2, T3 arg3, T4 arg4, T5 arg5) =>
        new(null, arg1, arg2, arg3, arg4, arg5);
}

/// <summary>A text that is formatted when somebody reads it, and kept in this value: a copy made before formats once more.</summary>
public struct LazyFormatedString<T>(string? format, T arg) : ILazyFormatedString
{
    /// <summary>
    /// Null until the first read. Once it is set, later changes to format or arg no longer show.
    /// </summary>
    public string? text;
    public string? format = format;
    /// <summary>
    /// Kept as it was passed: an object that changes before the first read is formatted in its
    /// later state.
    /// </summary>
    public T arg = arg;

    /// <summary>
    /// Without a format the argument's own ToString is the text, so 7 gives "7" and null gives "".
    /// The result is stored in this struct, so a read through a readonly field works on a temporary
    /// copy and formats again each time.
    /// </summary>
    public string GetFormatedString() => text ??= string.IsNullOrEmpty(format) ? arg?.ToString() ?? "" : StringUtils.FormatFast(format, arg);
    public override string ToString() => GetFormatedString();
}

/// <inheritdoc cref="LazyFormatedString{T}"/>
public struct LazyFormatedString<T1, T2>(string? format, T1 arg1, T2 arg2) : ILazyFormatedString
{
    public string? text;
    public string? format = format;
    public T1 arg1 = arg1;
    public T2 arg2 = arg2;

    /// <summary>
    /// A null or empty format falls back to bare placeholders, one for each argument, so that
    /// Concat and Create share this path.
    /// </summary>
    public string GetFormatedString() => text ??= StringUtils.FormatFast(string.IsNullOrEmpty(format) ? "{0}{1}" : format, arg1, arg2);
    public override string ToString() => GetFormatedString();
}

/// <inheritdoc cref="LazyFormatedString{T}"/>
public struct LazyFormatedString<T1, T2, T3>(string? format, T1 arg1, T2 arg2, T3 arg3) : ILazyFormatedString
{
    public string? text;
    public string? format = format;
    public T1 arg1 = arg1;
    public T2 arg2 = arg2;
    public T3 arg3 = arg3;

    public string GetFormatedString() => text ??= StringUtils.FormatFast(string.IsNullOrEmpty(format) ? "{0}{1}{2}" : format, arg1, arg2, arg3);
    public override string ToString() => GetFormatedString();
}

/// <inheritdoc cref="LazyFormatedString{T}"/>
public struct LazyFormatedString<T1, T2, T3, T4>(string? format, T1 arg1, T2 arg2, T3 arg3, T4 arg4) : ILazyFormatedString
{
    public string? text;
    public string? format = format;
    public T1 arg1 = arg1;
    public T2 arg2 = arg2;
    public T3 arg3 = arg3;
    public T4 arg4 = arg4;

    public string GetFormatedString() => text ??= StringUtils.FormatFast(string.IsNullOrEmpty(format) ? "{0}{1}{2}{3}" : format, arg1, arg2, arg3, arg4);
    public override string ToString() => GetFormatedString();
}

/// <inheritdoc cref="LazyFormatedString{T}"/>
public struct LazyFormatedString<T1, T2, T3, T4, T5>(string? format, T1 arg1, T2 arg2, T3 arg3, T4 arg4, T5 arg5) : ILazyFormatedString
{
    public string? text;
    public string? format = format;
    public T1 arg1 = arg1;
    public T2 arg2 = arg2;
    public T3 arg3 = arg3;
    public T4 arg4 = arg4;
    public T5 arg5 = arg5;

    /// <summary>
    /// The fallback must name as many placeholders as there are arguments, or a join would lose
    /// some.
    /// </summary>
    public string GetFormatedString() =>
        text ??= StringUtils.FormatFast(string.IsNullOrEmpty(format) ? "{0}{1}{2}{3}{4}" : format, arg1, arg2, arg3, arg4, arg5);
    public override string ToString() => GetFormatedString();
}
