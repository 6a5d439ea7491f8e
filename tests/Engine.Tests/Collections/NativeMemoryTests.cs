/*
 * Checks the native containers and fixed-size values by their contents and by their limits. The
 * array and the list hold memory that must be disposed, while the texts and hashes are compared as
 * plain values.
 */
using System;
using System.Runtime.CompilerServices;
using System.Text;

namespace Engine.Tests;

public class NativeMemoryTests
{
    [Fact]
    public unsafe void Arrays_start_zeroed_and_share_their_parts()
    {
        var array = new NativeArray<int>(10);
        Assert.Equal(new int[10], array.Span.ToArray());
        NativeArray<int> part = array.Slice(4, 3);
        part[2] = 5;
        part.Dispose();
        // Index 2 of a part that starts at 4 is index 6 of the array. Reading it after the part's
        // Dispose shows that a part does not free the memory it shares.
        Assert.Equal(5, array.Pointer[6]);
        Assert.Throws<IndexOutOfRangeException>(() => array[10]);
        Assert.Throws<ArgumentOutOfRangeException>(() => array.Slice(8, 3));
        array.Dispose();
        array.Dispose();
        Assert.False(array.IsCreated);
    }

    [Fact]
    public void Lists_keep_their_items_while_they_grow()
    {
        using var list = new NativeList<int>();
        for (int i = 0; i < 100; i++) list.Add(i == 0 ? 1 : list[i - 1] + 1);
        list.AddRange([7, 8]);
        Assert.Equal((102, 100, 8), (list.Length, list[99], list[101]));
        list.Resize(1);
        list.Resize(3);
        // The second and third items held 2 and 3 before the list shrank; growing again must clear
        // them.
        Assert.Equal([1, 0, 0], list.Span.ToArray());
    }

    [Fact]
    public void Fixed_texts_cut_between_characters_and_compare_by_content()
    {
        // In UTF-8 the é takes two bytes, so a cut by bytes alone could leave half of it.
        var text = new FixedText32(new string('a', 28) + "é");
        Assert.Equal(new string('a', 28), text.ToString());
        Assert.Equal(32, Unsafe.SizeOf<FixedText32>());
        Assert.Equal(new FixedText32("é42").GetHashCode(), new FixedText32("é42").GetHashCode());
        Assert.True(new FixedText32("é42") == new FixedText32("é42") && text != default);
    }

    [Fact]
    public void Hash_text_is_the_bytes_in_storage_order()
    {
        Assert.Equal("ff" + new string('0', 30), new Hash128(255, 0).ToString());
        // The lowest byte comes first, so this number's text begins with efcdab8967452301.
        var hash = new Hash128(0x0123456789abcdef, 42);
        Assert.Equal(hash, Hash128.Parse(hash.ToString()));
        Assert.Equal(hash.ToString(), hash.AppendTo(new StringBuilder()).ToString());
        Assert.False(Hash128.Parse("xy" + new string('0', 30)).isValid);
        Assert.False(Hash128.Parse("12").isValid);
    }
}
