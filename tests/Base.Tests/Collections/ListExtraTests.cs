/*
 * Checks the extension methods for lists: access at both ends, removal, resizing, sorting and
 * shuffling, along with a few small value types. Many of the methods take a context value that is
 * handed to the callback, so the lambdas can be static and capture nothing. Chars and Text turn
 * lists into strings and back to keep the expectations readable.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Collections;

public class ListExtraTests
{
    static List<char> Chars(string text) => [.. text];

    static string Text(IEnumerable<char> list) => string.Concat(list);

    [Fact]
    public void Ends_of_a_list()
    {
        List<char> list = Chars("abcd");
        Assert.Equal("da", $"{list.Back()}{list.Front()}");
        Assert.Equal("da", $"{list.PopBack()}{list.PopFront()}");
        Assert.Equal("bc", Text(list));
        list.Clear();
        // With a fallback, an empty list and even a null one return it; without one, an empty list
        // throws.
        Assert.Equal("xxxx", $"{list.Back('x')}{list.Front('x')}{list.PopBack('x')}{((List<char>?)null).PopFront('x')}");
        Assert.Throws<ArgumentOutOfRangeException>(() => list.Back());
        Assert.Throws<ArgumentOutOfRangeException>(() => list.PopFront());
    }

    [Fact]
    public void Removals()
    {
        List<char> list = Chars("axbxxc");
        Assert.Equal(0, list.RemoveAllEx('y', static (item, c) => item == c));
        // Each removal works on the result of the last: "axbxxc" loses its last x, then its first,
        // and one remains for RemoveAll.
        Assert.True(list.RemoveLastOf('x', static (item, c) => item == c));
        Assert.Equal("axbxc", Text(list));
        Assert.True(list.RemoveFirstOf('x', static (item, c) => item == c));
        Assert.Equal(1, list.RemoveAll('x', static (item, c) => item == c));
        Assert.Equal("abc", Text(list));
        // No match and indexes outside the list are answered with false, not with an exception.
        Assert.False(list.RemoveFirstOf('x', static (item, c) => item == c) || list.RemoveAtUnordered(3) || list.RemoveAtUnordered(-1));
        Assert.True(list.RemoveAtUnordered(0));
        // The last element, c, fills the gap left at index 0. This saves shifting the others but
        // gives up the order.
        Assert.Equal("cb", Text(list));
    }

    [Fact]
    public void Destroyed_objects_count_as_null()
    {
        TestHost.Get();
        var live = new GameObject("live");
        var dead = new GameObject("dead");
        SafeValue<GameObject> kept = dead;
        Assert.True(kept.HasValue);
        EngineObject.DestroyImmediate(dead);
        List<GameObject?> list = [null, live, dead, null, live];
        // A destroyed object is still a non-null reference to C#, so a plain null check would keep
        // it. With the argument 2, the null at index 0 stays, and the destroyed object and the
        // null after it go.
        Assert.Equal(2, list.RemoveAllNull(2));
        Assert.Equal([null, live, live], list);
        // A value wrapped while alive must notice the later destruction, so HasValue has to look
        // at the object each time.
        Assert.False(kept.HasValue || new SafeValue<GameObject>(dead).HasValue);
        EngineObject.DestroyImmediate(live);
    }

    [Fact]
    public void Size_and_storage()
    {
        List<char> list = Chars("abc");
        list.Resize(5, 'x');
        Assert.Equal("abcxx", Text(list));
        list.Resize(2);
        char[] storage = list.ExtractArrayFromList()!;
        // The array is the list's own storage, not a copy, so the write shows in the list. Its
        // length is the capacity, which can exceed Count.
        storage[0] = 'z';
        Assert.Equal("zb", Text(list));
        Assert.Equal(list.Capacity, storage.Length);
        Assert.Throws<ArgumentOutOfRangeException>(() => list.Resize(-1));

        // Growing to the exact size each time would give nearly a thousand capacities; growth by a
        // factor stays within twenty.
        var capacities = new HashSet<int>();
        for (int i = 0; i < 1000; i++)
        {
            list.Resize(i);
            capacities.Add(list.Capacity);
        }
        Assert.InRange(capacities.Count, 1, 20);   // each new one copies the list
    }

    [Fact]
    public void Insertion_sort_keeps_equal_elements_in_order()
    {
        List<string> list = ["2a", "1b", "2c", "0d", "1e"];
        // The 0 is the context, the character position to compare. Only digits count, so 1b must
        // stay before 1e and 2a before 2c.
        list.InsertionSort(0, static (at, x, y) => x[at].CompareTo(y[at]));
        Assert.Equal(["0d", "1b", "1e", "2a", "2c"], list);
        // Swapping x and y sorts by letter in descending order.
        list.InsertionSort(static (x, y) => y[1].CompareTo(x[1]));
        Assert.Equal(["1e", "0d", "2c", "1b", "2a"], list);
    }

    [Fact]
    public void Shuffle_repeats_with_its_seed()
    {
        int[] Shuffled()
        {
            int[] items = [.. Enumerable.Range(0, 50)];
            // Shuffle draws from the shared generator, so seeding right before it makes the order
            // repeatable.
            Utils.SRand(5);
            items.Shuffle();
            return items;
        }
        int[] items = Shuffled();
        Assert.Equal(items, Shuffled());
        Assert.NotEqual(Enumerable.Range(0, 50), items);
        // Sorting the result gives back 0 to 49, so nothing was lost or doubled.
        Assert.Equal(Enumerable.Range(0, 50), items.Order());
    }

    [Fact]
    public void Small_values()
    {
        Assert.Equal("[a, b] [, b] [k, 3, v]",
            $"{new KeyValue<string, string>("a", "b")} {new KeyValue<string?, string>(null, "b")} {new KeyIndexValue<string, int, string>("k", 3, "v")}");
        // A value type counts as present even when it is false; only Empty has no value.
        Assert.True(new SafeValue<bool>(false).HasValue);
        Assert.False(SafeValue<bool>.Empty.HasValue || new SafeValue<string?>(null).HasValue);
        Assert.Equal("bc", new List<string> { "a", "bc" }.FirstOrDefault(2, static (item, length) => item.Length == length));
        Assert.Null(new List<string> { "a" }.FirstOrDefault(2, static (item, length) => item.Length == length));
    }
}
