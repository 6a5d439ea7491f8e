/*
 * Checks the project's own Dictionary against the platform's, then the points where it goes its
 * own way. Entries sit in slots that are walked in order and reused after a removal, and the
 * iterator from Begin stays usable while the map changes. Walk turns the contents into text such
 * as "A0 B1 ", so one comparison covers keys, values and order.
 */
using System;
using System.Text;
using Fx = Morvek.Collections.Generic;
using Sys = System.Collections.Generic;

namespace Morvek.Tests.Collections;

public class DictionaryTests
{
    static string Walk<TKey, TValue>(Fx.Dictionary<TKey, TValue> map)
    {
        var text = new StringBuilder();
        // The iterator converts to bool, true while it stands on a slot in use by the walk; Next
        // moves it on.
        for (var i = map.Begin(); i; i.Next()) text.Append(i.Key).Append(i.Value).Append(' ');
        return text.ToString();
    }

    static Fx.Dictionary<string, int> Map(string keys)
    {
        var map = new Fx.Dictionary<string, int>();
        // Values are the counts before each Add, so "ABC" gives A0 B1 C2.
        foreach (char key in keys) map.Add(key.ToString(), map.Count);
        return map;
    }

    [Fact]
    public void Agrees_with_the_platforms_map_through_random_changes()
    {
        var random = new Random(1);
        var map = new Fx.Dictionary<long, int>(1);
        var expected = new Sys.Dictionary<long, int>();
        for (int i = 0; i < 50_000; i++)
        {
            // The factor puts the same number in both halves of the long. The platform's hash for
            // long XORs the halves, which gives 0 for each such key, so lookups must tell keys
            // apart by equality.
            long key = random.Next(3000) * 0x1_0000_0001L;
            if (random.Next(3) == 0) Assert.Equal(expected.Remove(key), map.Remove(key));
            else map[key] = expected[key] = i;
            // Clearing part of the way through shows that a used table can be filled again.
            if (i == 30_000)
            {
                map.Clear();
                expected.Clear();
            }
        }
        Assert.Equal(expected.Count, map.Count);
        int walked = 0;
        for (var i = map.Begin(); i; i.Next(), walked++) Assert.Equal(expected[i.Key], i.Value);
        Assert.Equal(expected.Count, walked);
        foreach (var (key, value) in expected) Assert.True(map.TryGetValue(key, out int found) && found == value);
        Assert.False(map.TryGetValue(-1, out int none) || none != 0 || map.ContainsKey(-1));
    }

    [Fact]
    public void Entries_keep_their_places_and_the_last_freed_is_used_first()
    {
        var map = Map("ABC");
        map.Remove("B");
        map.Remove("A");
        map["D"] = 3;
        map["E"] = 4;
        map["C"] = 9;
        // A was freed last, so D takes its slot and E takes B's. Setting C again changes its value
        // in place.
        Assert.Equal("D3 E4 C9 ", Walk(map));
        foreach (char key in "FGHIJKLMNOP") map.Add(key.ToString(), 0);
        // Eleven more keys must not move the earlier ones, even if the table has to grow.
        Assert.StartsWith("D3 E4 C9 F0 G0 ", Walk(map));
        map.Clear();
        map.Add("Q", 1);
        Assert.Equal("Q1 ", Walk(map));
    }

    [Fact]
    public void May_change_while_it_is_walked()
    {
        var map = Map("ABC");
        var i = map.Begin();
        map.Remove("A");
        // Removing the current entry leaves the iterator valid on an emptied slot with a default
        // key, and Next still finds B.
        Assert.True(i);
        Assert.Null(i.Key);
        Assert.True(i.Next());
        Assert.Equal("B", i.Key);
        // D goes into A's old slot, behind the iterator; the rest may force growth. The walk must
        // still reach C next.
        foreach (char key in "DEFGHIJKLMN") map.Add(key.ToString(), 0);
        Assert.True(i.Next());
        Assert.Equal("C", i.Key);
        map.Clear();
        Assert.False(i);
        Assert.Equal(map.End(), map.Begin());
    }

    [Fact]
    public void Refuses_what_it_cannot_do()
    {
        var map = Map("AB");
        Assert.Equal("capacity", Assert.Throws<ArgumentOutOfRangeException>(() => new Fx.Dictionary<int, int>(-1)).ParamName);
        Assert.Equal("An element with the same key already exists in the dictionary.", Assert.Throws<ArgumentException>(() => map.Add("A", 5)).Message);
        // The refused Add must not have overwritten A's value with 5.
        Assert.Equal("A0 B1 ", Walk(map));
        Assert.Equal("index", Assert.Throws<ArgumentOutOfRangeException>(() => map.CopyValuesTo(new int[2], -1)).ParamName);
        Assert.Equal("index larger than largest valid index of array", Assert.Throws<ArgumentException>(() => map.CopyValuesTo(new int[2], 3)).Message);
        Assert.Equal("Destination array cannot hold the requested elements!", Assert.Throws<ArgumentException>(() => map.CopyValuesTo(new int[2], 1)).Message);
        var values = new int[3];
        map.CopyValuesTo(values, 1);
        // Copying starts at index 1, so the first 0 is the untouched element and the other two are
        // the values of A and B.
        Assert.Equal([0, 0, 1], values);
    }

    [Fact]
    public void Takes_null_keys_and_other_comparers()
    {
        var map = new Fx.Dictionary<string?, int>(4, StringComparer.OrdinalIgnoreCase) { ["a"] = 1 };
        map["A"] = 2;
        // Setting through "A" updates the value but keeps the key as first stored.
        Assert.Equal("a2 ", Walk(map));
        // Null is an ordinary key here, whereas the platform's map throws on it.
        var plain = new Fx.Dictionary<string?, int> { [null] = 7 };
        Assert.True(plain.TryGetValue(null, out int value) && value == 7 && plain.Remove(null));
    }
}
