/*
 * Converts zero-terminated texts and single characters between UTF-8 and UTF-16 for native
 * callers. Widen and Narrow only measure when the target is null; otherwise they fill at most the
 * given room and return the units or bytes written, without the closing zero. WidenOne and
 * NarrowOne handle one character that fits a single 16-bit unit.
 */
using System;
using System.Buffers;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Unicode;

namespace NativeCore;

/// <summary>Between UTF-8 and 16-bit texts. Each function gives -1 for a text that is not valid, or cannot be told apart from one.</summary>
static unsafe class WideTextFunctions
{
    /// <summary>
    /// One 16-bit unit that is no surrogate takes at most three bytes in UTF-8.
    /// </summary>
    const int MostBytes = 3;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Widen(char* target, byte* source, nint room)
    {
        if (source == null) return -1;
        var bytes = NativeText.Bytes(source);
        if (target == null) return Utf8.IsValid(bytes) ? Encoding.UTF8.GetCharCount(bytes) : -1;
        var units = new Span<char>(target, Clamp(room));
        // Only invalid input is refused. If the room runs out, the whole characters that fit are
        // kept and counted.
        if (Utf8.ToUtf16(bytes, units, out _, out int written, replaceInvalidSequences: false) == OperationStatus.InvalidData) return -1;
        // The zero is written only if there is space: "abc" with room for 4 gets one, with room
        // for 3 it does not.
        if (written < units.Length) units[written] = '\0';
        return written;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Narrow(byte* target, char* source, nint room)
    {
        if (source == null) return -1;
        var units = MemoryMarshal.CreateReadOnlySpanFromNullTerminated(source);
        if (target == null) return Encoding.UTF8.GetByteCount(units);
        var bytes = new Span<byte>(target, Clamp(room));
        if (Utf8.FromUtf16(units, bytes, out _, out int written, replaceInvalidSequences: false) == OperationStatus.InvalidData) return -1;
        if (written < bytes.Length) bytes[written] = 0;
        return written;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int NarrowOne(byte* target, ushort unit)
    {
        if (target == null) return 0;
        // Half of a surrogate pair is no character, so it gives -1. The target needs room for
        // three bytes.
        return Rune.TryCreate((char)unit, out Rune rune) ? rune.EncodeToUtf8(new Span<byte>(target, MostBytes)) : -1;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int WidenOne(char* target, byte* source, nint count)
    {
        if (source == null || count == 0) return 0;
        var bytes = new ReadOnlySpan<byte>(source, Math.Min(Clamp(count), MostBytes));
        // Characters above U+FFFF need two units and are refused; their four bytes are already cut
        // to three above.
        if (Rune.DecodeFromUtf8(bytes, out Rune rune, out int used) != OperationStatus.Done || !rune.IsBmp) return -1;
        if (target != null) *target = (char)rune.Value;
        // The zero character answers 0, although one byte was read.
        return rune.Value == 0 ? 0 : used;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetLength(byte* text) => NativeText.Bytes(text).Length;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetWideLength(char* text) => MemoryMarshal.CreateReadOnlySpanFromNullTerminated(text).Length;

    /// <summary>
    /// A negative room becomes 0, and one beyond the range of int becomes the largest int, as spans
    /// take no other lengths.
    /// </summary>
    static int Clamp(nint count) => (int)Math.Clamp(count, 0, int.MaxValue);
}
