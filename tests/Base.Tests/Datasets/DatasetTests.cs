/*
 * Pins down the rules of Dataset, which holds a table of named entries and an array part side by
 * side. Entries and datasets may come from a pool, so many tests follow ownership: who holds an
 * entry after a raw write, what a view sees once its entry is recycled, and what is emptied by a
 * dispose. A nested dataset is shared by reference until DeepCopy, and it may even contain itself.
 * The last test uses the same pooled entries as revocable handles.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base.Tests.Datasets;

public class DatasetTests
{
    [Fact]
    public void Kind_forbids_one_part()
    {
        var array = new Dataset(Dataset.Type.Array);
        Dataset.Value? entry = new(1);
        // A refused RawSet leaves the entry with the caller, which is why the reference is still
        // set afterwards; a successful one would have cleared it.
        Assert.False(array.Set("x", 1) || array.RawSet("x", ref entry));
        Assert.NotNull(entry);
        Assert.Equal(0, array.GetTableCount());
        Assert.Equal(0, new Dataset(Dataset.Type.HashTable).Add(1).GetArrayCount());
        // An empty name and a negative index are refused even by a dataset that accepts both
        // parts.
        Assert.False(new Dataset().Set("", 1) || new Dataset().Set(-1, 1));
    }

    [Fact]
    public void Writing_past_the_end_leaves_empty_positions()
    {
        var set = new Dataset();
        // Writing index 3 into an empty array part makes its length 4, and the positions before it
        // exist without a value.
        set.Set(3, 9);
        set.Set(1, 2);
        Assert.Equal((4, false, 2, false, 9), (set.GetArrayCount(), set.Contains(0), set.Get<int>(1), set.Contains(2), set.Get<int>(3)));
        // Remove empties the position and doesn't shorten the array. It therefore succeeds twice
        // on index 3, while index 4, equal to the length, is out of range.
        Assert.True(set.Remove(3) && set.Remove(3) && !set.Remove(4) && !set.Remove(-1));
        Assert.Equal(4, set.GetArrayCount());
    }

    [Fact]
    public void Typed_reads_convert_and_tell_what_is_missing()
    {
        var set = new Dataset().Add("f", 2.7f).Add("v", new Vector2(1.5f, 2.5f)).Add("day", System.DayOfWeek.Friday);
        // Conversion to int truncates: 2.7 gives 2, and a vector gives its first component, 1.5,
        // as 1.
        Assert.Equal((2, 1, 5, System.DayOfWeek.Friday), (set.Get<int>("f"), set.Get<int>("v"), set.Get<int>("day"), set.Get<System.DayOfWeek>("day")));
        // Contains with a type asks for the stored kind, not for what a read could convert to.
        Assert.True(set.Contains<float>("f") && !set.Contains<int>("f"));
        int seven = 7;
        // A failed Get leaves the caller's variable at 7, whereas TryGetValue overwrites it with
        // zero or with the given default.
        Assert.False(set.Get("none", ref seven));
        Assert.Equal(7, seven);
        Assert.False(set.TryGetValue("none", out seven));
        Assert.Equal(0, seven);
        Assert.False(set.TryGetValue("none", out seven, 5));
        Assert.Equal(5, seven);
        Assert.False(set.TryGet<int>("none").HasValue);

        Assert.True(set.TryGetValue("v", out SValue value));
        // SValue doesn't convert as Dataset does: GetInt32 returns the raw bits of the first
        // component, and 1069547520 is the bit pattern of 1.5f. GetVector2Int does truncate both
        // components.
        Assert.Equal((1069547520, new Vector2Int(1, 2)), (value.GetInt32(), value.GetVector2Int()));
    }

    [Fact]
    public void Array_view_keeps_its_length_in_both_containers()
    {
        int[] numbers = new int[10];
        var set = new Dataset();
        // The view covers 3 of 10 elements. Its length has to be stored beside the array
        // reference, or a later read would give 10.
        set.Set("view", new TArrayView<int>(numbers, 3));
        Assert.Equal((3, 3), (set.Get<TArrayView<int>>("view").Length, set.GetValue("view")!._value.GetRawData()._Int32));
        set.TryGetValue("view", out SValue value);
        Assert.Equal((3, numbers), (value.Read<TArrayView<int>>().Length, value.Read<TArrayView<int>>().InternalData));
        // Reading the same value as a plain array reaches the whole array behind the view, so the
        // length is 10 again.
        Assert.Equal(10, value.Read<TArray<int>>().InternalData!.Length);

        value.Write(new TArrayView<int>(numbers, 4));
        var entry = new Dataset.Value();
        entry.CopyFrom(ref value);
        Assert.Equal(4, entry.Read<TArrayView<int>>().Length);

        set.Set("array", numbers);
        // A view of length zero must stay empty and not be taken for an array stored without a
        // length, which reads as 10.
        set.Set("none of it", new TArrayView<int>(numbers, 0));
        Assert.Equal((10, 0), (set.Get<TArrayView<int>>("array").Length, set.Get<TArrayView<int>>("none of it").Length));
    }

    [Fact]
    public void Entries_are_recycled_and_views_see_it()
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Default);
        set.Set("a", 1);
        Dataset.ValueView view = set.RawGet("a");
        // Set writes into the existing entry, so the view taken before it sees the new value and
        // the new type.
        set.Set("a", 2.5f);
        Assert.Equal(2.5f, view.Get<float>());

        Dataset.Value old = set.GetValue("a")!;
        Dataset.Value? next = Dataset.Value.FromPool();
        next.Set("next");
        // RawSet takes over the entry and clears the caller's reference. The replaced entry goes
        // back to the pool with its RefID at 0, which is how the older view finds out that it is
        // stale.
        Dataset.ValueView nextView = set.RawSet("a", ref next);
        Assert.Equal((0, null, "next"), (old.GetRefID().Value, next, nextView.Get<string>()));
        Assert.True(!view && view.Get<float>() == 0 && !view.ToSValue().HasValue && !view.Equals(nextView));

        // Putting the entry back onto its own place must not recycle it, so the view stays valid.
        next = set.GetValue("a");
        set.RawSet("a", ref next);
        Assert.True(nextView);
        set.Dispose();
        // A second Dispose must do nothing, or the same dataset would enter the pool twice.
        set.Dispose();
        Assert.Equal((0, Dataset.Type.Default), (set.GetRefID().Value, set.type));
        Assert.False(nextView);
    }

    [Fact]
    public void An_entry_that_is_put_onto_its_own_place_stays_with_all_that_it_holds()
    {
        Dataset set = new Dataset().Add("a", new Dataset().Add(1)).Add(new Dataset().Add(2));
        // The source view and the target are the same entry. Releasing the target first would
        // empty the nested dataset before it is stored again.
        Assert.True(set.RawSet("a", set.RawGet("a")) && set.RawSet(0, set.RawGet(0)));
        Assert.Equal((1, 2, 1), (set.Get<Dataset>("a")!.Get<int>(0), set.Get<Dataset>(0)!.Get<int>(0), set.GetArrayCount()));
    }

    [Fact]
    public void A_number_reads_as_the_value_of_an_enumeration()
    {
        // The numbers 2, 3.0 and 5L convert to the matching day. Text isn't parsed, so "Friday"
        // reads as the zero value, Sunday.
        Dataset set = new Dataset().Add(2).Add(3.0).Add(DayOfWeek.Friday).Add("Friday").Add(5L);
        Assert.Equal(
            [DayOfWeek.Tuesday, DayOfWeek.Wednesday, DayOfWeek.Friday, DayOfWeek.Sunday, DayOfWeek.Friday],
            [set.Get<DayOfWeek>(0), set.Get<DayOfWeek>(1), set.Get<DayOfWeek>(2), set.Get<DayOfWeek>(3), set.Get<DayOfWeek>(4)]);
    }

    [Fact]
    public void Nested_datasets_are_shared_unless_copied_deeply()
    {
        Dataset inner = Dataset.FromPool(Dataset.Type.Array).Add(1), outer = new Dataset().Add("inner", inner);
        Dataset deep = outer.DeepCopy(), shallow = new();
        // CopyFrom copies the reference to the nested dataset, so both outer datasets now point at
        // one inner dataset.
        shallow.CopyFrom(outer);
        Assert.True(shallow.Get<Dataset>("inner") == inner && deep.Get<Dataset>("inner") != inner);
        // Removing the entry disposes the pooled dataset it holds, so inner is empty although
        // outer still refers to it. The deep copy keeps its 1.
        shallow.Remove("inner");
        Assert.Equal((0, 1), (inner.GetArrayCount(), deep.Get<Dataset>("inner")!.Get<int>(0)));
        // MoveoutDataset hands the dataset to the caller and leaves the entry empty, so the caller
        // has to dispose it.
        Assert.Same(inner, outer.GetValue("inner")!.MoveoutDataset());
        Assert.False(outer.Contains("inner"));
        inner.Dispose();
        deep.Dispose();
    }

    [Fact]
    public void Datasets_may_be_linked_in_a_long_row()
    {
        Dataset first = Dataset.FromPool(Dataset.Type.HashTable);
        // Each turn wraps the previous dataset under "next". With 100,000 links, a copy, dispose
        // or print that recursed per level would overflow the stack.
        for (int i = 0; i < 100_000; i++) first = Dataset.FromPool(Dataset.Type.HashTable).Add("next", first).Add("length", i);
        Dataset copy = first.DeepCopy(), last = copy.Get<Dataset>("next")!;
        first.Dispose();
        while (last.Get<Dataset>("next") is { } next) last = next;
        // The outermost dataset carries the last counter, 99,999, and the innermost is the empty
        // one from before the loop. The copy is read after its source was disposed, which shows
        // that they share nothing.
        Assert.Equal((99_999, 0), (copy.Get<int>("length"), last.GetTableCount()));
        Assert.StartsWith("next:", copy.ToString());
        copy.Dispose();
    }

    [Fact]
    public void Dataset_may_hold_itself()
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Default);
        set.Add("self", set).Add("again", set).Add("x", 1);
        // References back to the dataset are left out of the JSON and appear in the plain text as
        // a heading with nothing below it.
        Assert.Equal("{\"x\":1}", set.ToJSONString(false));
        Assert.Equal("self:\n\nagain:\n\nx = Int32 : 1\n", set.ToString());
        using Dataset copy = set.DeepCopy();
        // In a deep copy the reference to itself becomes an empty dataset, not a link to the copy.
        Assert.Equal((1, 0), (copy.Get<int>("x"), copy.Get<Dataset>("self")!.GetTableCount()));
        set.Dispose();
        Assert.Equal((0, 0), (set.GetRefID().Value, set.GetTableCount()));
    }

    [Fact]
    public void Replacing_the_entry_that_holds_the_dataset_itself_empties_it_once()
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Default);
        set.Add("self", set).Add("x", 1);
        Dataset.Value? entry = Dataset.Value.FromPool();
        entry.Set(5);
        // Releasing the old entry disposes the dataset that is being written to, so "x" goes as
        // well. The new entry is stored after that, which leaves a count of 1 and the value 5.
        set.RawSet("self", ref entry);
        Assert.Equal((1, 5), (set.GetTableCount(), set.Get<int>("self")));

        set.Add(set).Add(set);
        // The same happens in the array part: releasing position 1 empties both parts, and then
        // the length grows to 2 again for the written index.
        set.RawSet(1, default(Dataset.ValueView));
        Assert.Equal((2, 0), (set.GetArrayCount(), set.GetTableCount()));
        set.Set(0, set);
        Assert.True(set.Remove(0));
        // An entry that went back to the pool twice would be handed out twice.
        Dataset.Value first = Dataset.Value.FromPool(), second = Dataset.Value.FromPool(), third = Dataset.Value.FromPool();
        Assert.True(first != second && second != third && first != third);
        first.Dispose();
        second.Dispose();
        third.Dispose();
        set.Dispose();
    }

    [Fact]
    public void Walk_goes_on_with_the_table_when_the_array_part_is_refused()
    {
        Dataset set = new Dataset().Add("a").Add("b").Add("c").Add("x", 1).Add("y", 2);
        var seen = new List<string>();
        // Array entries have no name and are recorded by their text. Refusing "b" skips "c" but
        // not the table, so the accepted calls are "a", "x" and "y".
        int accepted = set.ForEach(seen, static (seen, key, view) =>
        {
            seen.Add(key.name ?? view.Get<string>()!);
            return seen[^1] != "b";
        });
        Assert.Equal(3, accepted);
        Assert.Equal(["a", "b", "x", "y"], seen);
        // The two names are appended to the four strings already in the list, and the returned 6
        // is the length of the whole list.
        Assert.Equal(6, set.GetTableKeys(seen, true));
        Assert.Equal(1, new Dataset().Add(1).Add(2).ForEach((key, _) =>
        {
            set.Clear();
            return key.index == 0;
        }));
    }

    [Fact]
    public void Text_indents_nested_datasets()
    {
        Dataset set = new Dataset().Add("f", 1.5f).Add("in", new Dataset().Add("t", "x")).Add<string>(null);
        set.Set(2, "y");
        // The stored null string at 0 is printed, but position 1, which was never written, is
        // skipped.
        Assert.Equal("f = Single : 1.5\nin:\n\tt = String : x\n\n\n[0] = String : null\n[2] = String : y\n", set.ToString());
    }

    [Fact]
    public void Token_is_revoked_by_reissuing_it()
    {
        var cache = new List<int>();
        // Realloc moves the content to a new handle and revokes the old one, together with copies
        // of it such as given.
        HandleRef<Dataset.Value> token = Veakref.Alloc(cache), given = token, next = Veakref.Realloc(ref token);
        Assert.True(!given && !token);
        Assert.Same(cache, next.refvalue!.Get<List<int>>());
        Assert.True(Veakref.Delete(ref next) && !Veakref.Delete(ref next));
        // The token is already revoked here, so there is nothing to move and the new handle is
        // empty.
        HandleRef<Dataset.Value> empty = Veakref.Realloc(ref token);
        Assert.False(empty.refvalue!.HasValue);
        Veakref.Delete(ref empty);
    }
}
