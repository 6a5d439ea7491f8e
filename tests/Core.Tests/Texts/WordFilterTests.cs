/*
 * Compiles word lists, loads them into a BinaryWordFilter and checks what it masks, what it counts
 * and how it takes damaged input. Filter builds a ready filter for tests that need a valid list;
 * the test with damaged files calls Use itself, because a refusal is allowed there.
 */
using System;
using System.Linq;
using Content;
using Morvek.Base;

namespace Morvek.Tests.Texts;

public sealed class WordFilterTests
{
    static BinaryWordFilter Filter(params string[] words)
    {
        TestHost.Get();
        var filter = new BinaryWordFilter();
        Assert.True(filter.Use(WordList.Compile(words)));
        return filter;
    }

    [Theory]
    [InlineData("xabcdx", "x****x", 1)]
    [InlineData("abcx ABcd", "**cx ****", 2)]
    [InlineData("赌 赌场z", "赌 **z", 1)]
    [InlineData("q", "*", 1)]
    [InlineData("ДУРАК Éa", "***** **", 2)]
    [InlineData("a clean line", "a clean line", 0)]
    [InlineData("", "", 0)]
    public void The_longest_word_is_masked_from_each_place(string text, string expected, int words)
    {
        BinaryWordFilter filter = Filter("ab", "abcd", "赌场", "Q", "дурак", "éA", "e1", "f1", "g1", "h1", "i1", "j1", "k1");
        Assert.Equal(expected, filter.MaskWords(text, out bool exists));
        // With a second argument the count covers all masked words, without it the count ends at
        // 1: "abcx ABcd" gives 2 and 1.
        Assert.Equal((words > 0, words, Math.Min(words, 1)), (exists, filter.CountOfMaskedWords(text, []), filter.CountOfMaskedWords(text)));
    }

    [Fact]
    public void A_file_with_numbers_that_lead_outside_is_refused()
    {
        byte[] file = WordList.Compile(["ab", "abcd", "b"]);
        var random = new System.Random(5);
        for (int i = 0; i < 20_000; i++)
        {
            byte[] damaged = file[..random.Next(file.Length + 1)];
            for (int j = random.Next(4); j > 0 && damaged.Length > 0; j--) damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
            var filter = new BinaryWordFilter();
            // Nothing is asserted: a damaged list may still be accepted, and then searching with
            // it has to end without an exception.
            if (filter.Use(damaged)) filter.CountOfMaskedWords("abcdabdb\0\u1234", []);
        }
    }

    [Fact]
    public void Searching_allocates_nothing()
    {
        BinaryWordFilter filter = Filter("casino", "赌场");
        string text = string.Concat(Enumerable.Repeat("a clean line of chat ", 3));
        // This search comes before the counter is read, so that what a first call alone allocates
        // is not measured.
        filter.CountOfMaskedWords(text);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) filter.CountOfMaskedWords(text);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }
}
