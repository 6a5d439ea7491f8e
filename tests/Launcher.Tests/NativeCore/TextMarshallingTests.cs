/*
 * Checks how texts cross into native code and back. MarshalStringCall hands a callback the pointer
 * to the converted text, and the tests read the bytes there, up to the terminating zero.
 */
using System;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;
using Morvek.NativeCore;

namespace Launcher.Tests.NativeCore;

public unsafe class TextMarshallingTests
{
    /// <summary>The length decides: up to 204 characters UTF-8, then one byte each, from 1024 on the system's encoding.</summary>
    [Theory]
    [InlineData(0, "")]
    [InlineData(204, "C3A9")]
    [InlineData(205, "E9")]
    [InlineData(1023, "E9")]
    public void A_text_arrives_in_the_form_that_its_length_asks_for(int length, string first)
    {
        // Only the first letter tells the forms apart: é is C3 A9 in UTF-8 and E9 as a single
        // byte, while a is the same in both.
        string text = length == 0 ? "" : "é" + new string('a', length - 1);
        byte[] bytes = DLLAPI.MarshalStringCall(text, 0, static (p, _) => MemoryMarshal.CreateReadOnlySpanFromNullTerminated((byte*)p).ToArray());
        Assert.Equal(Convert.FromHexString(first).Concat(Enumerable.Repeat((byte)'a', Math.Max(0, length - 1))), bytes);
    }

    [Fact]
    public void Missing_texts_long_texts_and_failures_pass()
    {
        // A missing text arrives as a null pointer, not as an empty text.
        Assert.True(DLLAPI.MarshalStringCall(null, new string('b', 300), 0, static (a, b, _) =>
            a == 0 && MemoryMarshal.CreateReadOnlySpanFromNullTerminated((byte*)b).Length == 300));
        // Native code sees the text end at the zero inside it.
        Assert.Equal("ab", DLLAPI.MarshalStringCall("ab\0cdefghi", 0, static (p, _) => Marshal.PtrToStringUTF8(p)));
        Assert.Equal(5000,
            DLLAPI.MarshalStringCall(new string('x', 5000), 0, static (p, _) => MemoryMarshal.CreateReadOnlySpanFromNullTerminated((byte*)p).Length));
        // An exception from the callback must reach the caller unchanged, also for a long text.
        Assert.Throws<InvalidOperationException>(() =>
            DLLAPI.MarshalStringCall<int, int>(new string('x', 5000), 0, static (_, _) => throw new InvalidOperationException()));
    }

    [Fact]
    public void Wide_texts_pass_both_ways()
    {
        using var folder = new NativeFolder();
        byte* bytes = stackalloc byte[16];
        // Two characters of three bytes each make 6. The buffer has room for the terminating zero,
        // which the way back relies on.
        fixed (char* text = "日本") Assert.Equal(6, DLLAPI.crt_wcstombs((nint)bytes, (nint)text, 16));
        Assert.Equal("日本", Encoding.UTF8.GetString(bytes, 6));
        char* units = stackalloc char[8];
        Assert.Equal(2, DLLAPI.crt_mbstowcs((nint)units, (nint)bytes, 8));
        Assert.Equal("日本", new string(units));
    }
}
