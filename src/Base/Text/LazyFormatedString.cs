using Morvek.Generators;

namespace Morvek.Base;

/// <summary>A ready text, and the maker of texts that are formatted, or joined, only when somebody reads them.</summary>
public partial struct LazyFormatedString : ILazyFormatedString
{
    public string? text;

    public readonly string? GetFormatedString() => text;
    public override readonly string? ToString() => text;

    public static LazyFormatedString Create(string? text) => new() { text = text };

    [Overloads(5)]
    public static LazyFormatedString<T1> Create<T1>(string? format, T1 arg1) => new(format, arg1);

    public static LazyFormatedString<T1, T2> Concat<T1, T2>(T1 arg1, T2 arg2) => new(null, arg1, arg2);
    public static LazyFormatedString<T1, T2, T3> Concat<T1, T2, T3>(T1 arg1, T2 arg2, T3 arg3) => new(null, arg1, arg2, arg3);
    public static LazyFormatedString<T1, T2, T3, T4> Concat<T1, T2, T3, T4>(T1 arg1, T2 arg2, T3 arg3, T4 arg4) => new(null, arg1, arg2, arg3, arg4);
    public static LazyFormatedString<T1, T2, T3, T4, T5> Concat<T1, T2, T3, T4, T5>(T1 arg1, T2 arg2, T3 arg3, T4 arg4, T5 arg5) => new(null, arg1, arg2, arg3, arg4, arg5);
}
