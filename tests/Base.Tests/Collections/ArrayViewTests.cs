/*
 * Checks TArrayView, which covers the first Length elements of an array, and TArrayView2D, which
 * does the same for rows of a jagged array. Searches and Clear must stop at the view's length even
 * when the array goes on. The edges are covered too: default views without an array, views of
 * length zero and null rows.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Morvek.Tests.Collections;

public class ArrayViewTests
{
    /// <summary>
    /// The array holds six elements and the view five, so finding 11 would mean a search had left
    /// the view.
    /// </summary>
    static readonly TArrayView<int> s_view = new([1, 3, 5, 3, 9, 11], 5);

    /// <summary>
    /// Ranges are cut to the view: a count of 100 from index 2 covers three elements. Starting at
    /// 5, the length, is allowed and finds nothing. In the last search with context, the final 1 is
    /// the lowest index tried, so the 1 at index 0 is missed. A failed binary search returns the
    /// complement of the insertion point, such as ~2 for 4 between 3 and 5.
    /// </summary>
    public static TheoryData<string, int, Func<TArrayView<int>, int>> Searches => new()
    {
        { "first", 1, v => v.IndexOf(3) },
        { "beyond the view", -1, v => v.IndexOf(11) },
        { "from", 3, v => v.IndexOf(3, 2) },
        { "from the end", -1, v => v.IndexOf(3, 5) },
        { "cut to the view", -1, v => v.IndexOf(11, 2, 100) },
        { "last", 3, v => v.LastIndexOf(3) },
        { "last from", 1, v => v.LastIndexOf(3, 2) },
        { "last in range", -1, v => v.LastIndexOf(3, 2, 1) },
        { "find", 2, v => v.FindIndex(x => x > 4) },
        { "find in range", -1, v => v.FindIndex(3, 1, x => x > 4) },
        { "find last", 4, v => v.FindLastIndex(x => x > 4) },
        { "find last from", 2, v => v.FindLastIndex(3, x => x > 4) },
        { "find with context", 3, v => v.FindIndex(3, (x, c) => x == c, 2) },
        { "find last with context stops at the lowest index", -1, v => v.FindLastIndex(1, (x, c) => x == c, 1) },
        { "sorted", 2, v => v.BinarySearch(0, 3, 5) },
        { "sorted, missing", ~2, v => v.BinarySearch(0, 3, 4) },
        { "sorted, cut to the view", ~5, v => v.BinarySearch(4, 10, 10) },
        { "sorted by comparer", 0, v => v.BinarySearch(1, Comparer<int>.Create((a, b) => a.CompareTo(b))) },
    };

    [Theory]
    [MemberData(nameof(Searches))]
    public void Searches_stay_in_the_view(string name, int expected, Func<TArrayView<int>, int> search) =>
        Assert.True(expected == search(s_view), name);

    /// <summary>
    /// A count that is too large or negative stands for the whole array, while 0 stays 0.
    /// </summary>
    [Theory]
    [InlineData(10, 4)]
    [InlineData(-7, 4)]
    [InlineData(2, 2)]
    [InlineData(0, 0)]
    public void Views_are_no_longer_than_their_array(int count, int length)
    {
        var array = new[] { 1, 2, 3, 4 };
        var view = new TArrayView<int>(array, count);
        Assert.Equal(length, view.Length);
        // Indexing is bounded by the array, not by Length, so index 3 works even in a view of two.
        Assert.Equal(4, view[3]);
        Assert.Throws<IndexOutOfRangeException>(() => view[4]);
        view.Clear();
        Assert.Equal(Enumerable.Range(1, 4).Select(x => x <= length ? 0 : x), array);
    }

    [Fact]
    public void Empty_views()
    {
        TArrayView<int> none = default;
        Assert.Throws<NullReferenceException>(() => none[0]);
        Assert.Throws<ArgumentNullException>(() => none.IndexOf(1));
        Assert.Throws<ArgumentNullException>(() => none.FindLastIndex(x => true));
        foreach (var view in new[] { none, TArrayView<int>.Empty, new([1, 2], 0) })
        {
            // With no elements the null predicates are never called. TrueForAll answers false
            // here, unlike the one of the platform's List.
            Assert.False(view.Exists(null!) || view.TrueForAll(null!));
            Assert.Equal(-1, view.FindIndex(0, (_, _) => true));
            view.Clear();
        }
        Assert.Equal(-1, new TArrayView<int>([1, 2], 0).LastIndexOf(1));
        // The start may equal the length, 5, but not exceed it.
        Assert.Throws<ArgumentOutOfRangeException>(() => s_view.IndexOf(1, 6));
    }

    [Fact]
    public void Rows_of_jagged_arrays()
    {
        TArrayView2D<string> rows = new string[]?[] { ["a", "b"], null };
        // The null row turns into an empty view, so callers need no null check.
        Assert.Equal((2, 2, 0), (rows.Length, rows[0].Length, rows[1].Length));
        Assert.Equal("b", ((IArrayView)rows.Get(0)!).Get(1));
        Assert.Same(TArrayView2D<string>.Empty.InternalData, new TArrayView2D<string>(null).InternalData);
        Assert.Equal(0, default(TArrayView2D<string>).Length);
    }
}
