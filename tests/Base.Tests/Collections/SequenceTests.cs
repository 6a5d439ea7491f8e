/*
 * Checks the project's own List, Queue and HashSet, plus the prime table sizes behind the hashed
 * collections. Queue and HashSet run random operations side by side with platform collections and
 * must agree with them throughout. The other tests fix details a caller may rely on: growth, freed
 * slots, exceptions, order of walking and walks that allocate nothing.
 */
using System;
using System.Linq;
using Fx = Morvek.Collections.Generic;
using Sys = System.Collections.Generic;

namespace Morvek.Tests.Collections;

public class SequenceTests
{
    [Fact]
    public void List_grows_in_steps_and_resets_what_it_frees()
    {
        var list = new Fx.List<string>();
        // New lists share one empty array, so an unused list costs no storage.
        Assert.Same(new Fx.List<string>().InternalData, list.InternalData);
        var capacities = new Sys.List<int>();
        foreach (string item in new[] { "a", "b", "c", "d", "e" })
        {
            list.Add(item);
            capacities.Add(list.Capacity);
        }
        Assert.Equal([4, 4, 4, 4, 8], capacities);
        list.RemoveAt(0);
        list.RemoveRange(1, 2);
        // "b" and "e" are left, and the slots behind them are reset so that removed strings can be
        // collected.
        Assert.Equal(["b", "e", null!, null!, null!], list.InternalData.Take(5));
        // PreAdd returns a reference to the slot after the last element; the element counts only
        // after Advance.
        list.PreAdd() = "f";
        Assert.Equal(2, list.Count);
        list.Advance();
        list[0] = "z";
        list.Sort();
        // Sorting must stop at Count: the null slots behind it would otherwise come first.
        Assert.Equal(["e", "f", "z"], list.ToArray());
        list.Clear();
        Assert.All(list.InternalData, Assert.Null);
    }

    [Fact]
    public void List_checks_its_indexes()
    {
        var list = new Fx.List<int>(3);
        list.Add(1);
        // Index 1 lies inside the array of three but past Count, so the list itself must refuse
        // it. Index -1 is caught by the array, with a different exception.
        Assert.Equal("index", Assert.Throws<ArgumentOutOfRangeException>(() => list[1]).ParamName);
        Assert.Throws<IndexOutOfRangeException>(() => list[-1]);
        Assert.Throws<ArgumentOutOfRangeException>(() => list[1] = 0);
        Assert.Throws<ArgumentOutOfRangeException>(() => list.RemoveAt(1));
        // The capacity may not drop below the one element held.
        Assert.Throws<ArgumentOutOfRangeException>(() => list.Capacity = 0);
        Assert.Equal("index and count exceed length of list", Assert.Throws<ArgumentException>(() => list.RemoveRange(0, 2)).Message);
        // A range of zero elements may start right at Count.
        list.RemoveRange(1, 0);
        Assert.Equal(1, list.Count);
    }

    [Fact]
    public void Queue_agrees_with_a_linked_list_through_random_use()
    {
        var random = new Random(1);
        var queue = new Fx.Queue<int>(3);
        var expected = new Sys.LinkedList<int>();
        for (int i = 0; i < 20_000; i++)
        {
            // Up to 20 elements, five of eight draws enqueue; above that only removals and trims
            // are drawn. The queue thus stays short and its ends keep moving around a small
            // buffer.
            int action = random.Next(expected.Count > 20 ? 3 : 8);
            // An empty queue is given an element whatever was drawn, since both ways of dequeuing
            // would throw.
            if (action > 2 || expected.Count == 0)
            {
                queue.Enqueue(i);
                expected.AddLast(i);
            }
            else if (action == 0)
            {
                Assert.Equal(expected.First!.Value, queue.Dequeue());
                expected.RemoveFirst();
            }
            else if (action == 1)
            {
                Assert.Equal(expected.Last!.Value, queue.DequeueEnd());
                expected.RemoveLast();
            }
            else queue.TrimExcess();
            var items = new int[queue.Count];
            queue.CopyTo(items, 0);
            Assert.Equal(expected, items);
            // First gives the default, 0, on an empty queue, where Peek throws.
            Assert.Equal(expected.First?.Value ?? 0, queue.First);
        }
    }

    [Fact]
    public void Empty_queue_has_no_first_element()
    {
        var queue = new Fx.Queue<string>();
        Assert.Null(queue.First);
        Assert.Throws<InvalidOperationException>(() => queue.Peek());
        Assert.Throws<InvalidOperationException>(() => queue.Dequeue());
        Assert.Throws<InvalidOperationException>(() => queue.DequeueEnd());
        Assert.False(queue.Begin().Next());
        // Next at the end leaves the iterator where it was. Iterators of two queues differ even
        // when both queues are empty.
        Assert.Equal(queue.Begin(), queue.Begin().Next());
        Assert.NotEqual(new Fx.Queue<string>().Begin(), queue.Begin());
    }

    [Fact]
    public void Hash_set_agrees_with_the_platforms_through_random_changes()
    {
        var random = new Random(1);
        var set = new Fx.HashSet<int>();
        var expected = new Sys.HashSet<int>();
        // These run before the first Add, so the set must cope without having stored anything yet.
        Assert.False(set.Contains(1) || set.Remove(1));
        set.Clear();
        for (int i = 0; i < 20_000; i++)
        {
            // Half the range is negative, as are the hashes of those ints, and they must still map
            // to a valid bucket.
            int item = random.Next(-500, 500);
            Assert.Equal(expected.Contains(item), set.Contains(item));
            if (random.Next(3) == 0) Assert.Equal(expected.Remove(item), set.Remove(item));
            else Assert.Equal(expected.Add(item), set.Add(item));
        }
        Assert.Equal(expected.Count, set.Count);
        // Each item has to be removable from the expected set, so none is visited twice; the empty
        // set afterwards shows none was missed.
        set.ForEach(expected, static (expected, item) => Assert.True(expected.Remove(item)));
        Assert.Empty(expected);
    }

    [Fact]
    public void Hash_set_is_walked_in_place()
    {
        var set = new Fx.HashSet<string?>();
        foreach (string? item in new[] { "a", "b", null }) Assert.True(set.Add(item));
        set.Remove("b");
        set.Add("d");
        var walked = new Sys.List<string?>();
        set.ForEach(walked.Add);
        // "d" takes the slot freed by "b", and null is an item like the others.
        Assert.Equal(["a", "d", null], walked);
        walked.Clear();
        set.ForEach(item =>
        {
            walked.Add(item);
            set.Remove("a");
        });
        // "a" is removed during its own visit. The walk goes on to "d" but ends after two visits,
        // before null.
        Assert.Equal(["a", "d"], walked);
    }

    [Fact]
    public void Walks_allocate_nothing()
    {
        var map = new Fx.Dictionary<int, string> { [1] = "a", [2] = "b" };
        var queue = new Fx.Queue<string>();
        queue.Enqueue("a");
        var set = new Fx.HashSet<string>();
        set.Add("a");
        // Room for eight keeps the four Adds from growing the list, which would count as an
        // allocation.
        var seen = new Fx.List<string>(8);
        Assert.Equal(0, AllocatedBy(() =>
        {
            seen.Clear();
            for (var i = map.Begin(); i; i.Next()) seen.Add(i.Value);
            for (var i = queue.Begin(); i; i.Next()) seen.Add(i.Value);
            set.ForEach(seen, static (seen, item) => seen.Add(item));
        }));
        Assert.Equal(4, seen.Count);
    }

    static long AllocatedBy(Action action)
    {
        // The first run takes up one-time costs such as cached delegates, so only the second is
        // measured.
        action();
        long before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    /// <summary>
    /// The map and the set use different tables. The set returns the next prime even past 7199369,
    /// as 7199370 gives 7199371. The map takes coarser steps and gives 13845163 for that number as
    /// well as for the one after it.
    /// </summary>
    [Theory]
    [InlineData(0, 11, 3)]
    [InlineData(12, 19, 17)]
    [InlineData(25, 37, 29)]
    [InlineData(75, 109, 89)]
    [InlineData(7199369, 9230113, 7199369)]
    [InlineData(7199370, 9230113, 7199371)]
    [InlineData(13845163, 13845163, 13845163)]
    [InlineData(13845164, 13845163, 13845193)]
    public void Table_sizes(int asked, int ofMap, int ofSet)
    {
        Assert.Equal(ofMap, Morvek.Collections.Hashtable.ToPrime(asked));
        Assert.Equal(ofSet, Fx.HashHelpers.GetPrime(asked));
    }
}
