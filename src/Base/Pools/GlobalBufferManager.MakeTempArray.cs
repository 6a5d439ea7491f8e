/*
 * Packs loose arguments into a leased array of exactly their number. The caller disposes the lease
 * and must not use the array from arrayRef after that.
 */
using System;
using Morvek.Generators;

namespace Morvek.Base;

public static partial class GlobalBufferManager
{
    public static TempArray MakeTempArray() => new(0);

    // A parameter array would spread an array that is meant as one argument.
    [Overloads(8)]
    public static TempArray MakeTempArray(object? arg1) => Fill([arg1]);

    public static TempArray MakeTempArray(out object?[] arrayRef) => Fill([], out arrayRef);

    [Overloads(8)]
    public static TempArray MakeTempArray(object? arg1, out object?[] arrayRef) => Fill([arg1], out arrayRef);

    static TempArray Fill(ReadOnlySpan<object?> values) => Fill(values, out _);

    static TempArray Fill(ReadOnlySpan<object?> values, out object?[] arrayRef)
    {
        var lease = new TempArray(values.Length);
        // Not null here, since the constructor of TempArray sets an array for every length it
        // accepts.
        arrayRef = lease.ToArray()!;
        values.CopyTo(arrayRef);
        return lease;
    }
}
