/*
 * Covers JsonNode from text to tree and back: reading, error messages, printing, changes to
 * members and the pool of nodes. Most tests go through the Parse helper, which fails with the
 * parser's own error, and compare the printed text. Reading is strict here unless a test asks for
 * the lenient kind.
 */
using System;
using System.Linq;

namespace Engine.Tests.Data;

public class JsonNodeTests
{
    static JsonNode Parse(string text, bool strict = true)
    {
        Assert.True(JsonNode.TryParse(text, out JsonNode? node, out string error, strict), error);
        return node;
    }

    [Fact]
    public void Reads_every_kind_in_the_order_of_the_file()
    {
        JsonNode node = Parse("""{"z":[1,-2.5,1e3,true,null],"a":"q\"\\\/\n\u00e9\ud83d\ude00","":{},"z2":9223372036854775807}""");
        Assert.Equal(["z", "a", "", "z2"], node.Names.ToArray());
        Assert.Equal([JsonKind.Number, JsonKind.Number, JsonKind.Number, JsonKind.Bool, JsonKind.Null], node["z"]!.Children.ToArray().Select(n => n.Kind));
        // 1e3 can be read as the integer 1000 in spite of its exponent, while -2.5 is no integer.
        Assert.Equal((true, false, -2.5f, 1000), (node["z"]![0]!.IsInteger, node["z"]![1]!.IsInteger, node["z"]![1]!.Single, node["z"]![2]!.Integer));
        Assert.Equal("q\"\\/\né😀", node.Get("a", ""));
        Assert.Equal(long.MaxValue, node.Get("z2", 0L));
        // A value of another kind gives the fallback: "a" is a text and "z" an array. Asking an
        // array for a name does so too.
        Assert.Equal((7, "no", 0), (node.Get("a", 7), node.Get("z", "no"), node["z"]!.Get("x", 0)));
    }

    [Theory]
    [InlineData("""{"a":1,"b":[1.5,"x\n\u0001/é",{"c":[]},{}],"d":null,"e":1.0,"f":-0.1}""")]
    [InlineData("[]")]
    [InlineData("-9223372036854775808")]
    [InlineData("\"\"")]
    public void Prints_what_it_read(string text)
    {
        Assert.Equal(text, Parse(text).ToString());
        // The indented form is read again and printed compactly, so only its blanks may differ.
        Assert.Equal(text, Parse(Parse(text).ToString(pretty: true)).ToString());
    }

    [Theory]
    [InlineData("", "too early in line 1, column 1")]
    [InlineData("{\"a\":1,\n \"b\" 2}", "':' expected in line 2, column 6")]
    [InlineData("[1 2]", "',' or ']' expected")]
    [InlineData("[1,", "too early")]
    [InlineData("\"ab", "does not end")]
    [InlineData("\"ab\\", "unknown escape")]
    [InlineData("\"\\u12", "unknown escape")]
    [InlineData("{a:1}", "name expected")]
    [InlineData("-", "not a number")]
    [InlineData("1.", "digits expected")]
    [InlineData("nul", "unknown word")]
    [InlineData("{}}", "after the end")]
    [InlineData("[\0]", "unexpected")]
    public void Says_what_is_wrong_and_where(string text, string error)
    {
        Assert.False(JsonNode.TryParse(text, out _, out string actual));
        Assert.Contains(error, actual);
        Assert.Null(JsonNode.Parse(text));
    }

    [Theory]
    [InlineData("\uFEFF[1]")]
    [InlineData("[1,]")]
    [InlineData("// c\n[1 /* d */]")]
    [InlineData("[01]")]
    public void Only_strict_reading_refuses_what_people_write(string text)
    {
        // A byte order mark, a trailing comma, comments and a leading zero all come down to the
        // same array.
        Assert.Equal("[1]", Parse(text, strict: false).ToString());
        Assert.Null(JsonNode.Parse(text, strict: true));
    }

    [Fact]
    public void Too_many_levels_are_refused_not_followed()
    {
        // Exactly 256 levels are still read. The million brackets must end in an error and not in
        // a stack overflow, which would take the whole test run down.
        Assert.NotNull(JsonNode.Parse(new string('[', 256) + new string(']', 256)));
        Assert.False(JsonNode.TryParse(new string('[', 1_000_000), out _, out string error));
        Assert.Contains("256 levels", error);
        JsonNode loop = JsonNode.NewArray();
        // An array that contains itself has no end, so printing must stop with an exception.
        loop.Add(loop);
        Assert.Throws<InvalidOperationException>(() => loop.ToString());
    }

    [Fact]
    public void Members_change_in_place_and_null_removes()
    {
        JsonNode node = Parse("""{"b":1,"a":2,"c":3,"a":4}""");
        // Of two members with the same name the last one is found, yet both stay and are printed.
        Assert.Equal(4, node.Get("a", 0));
        node["b"] = "x";
        // JsonNode.Null removes a member just as null does, and null for a name that is not there
        // adds nothing.
        node["c"] = JsonNode.Null;
        node["new"] = null;
        node["d"] = 0.1f;
        // Baked text is printed as it was given, so the blank after its colon stays.
        node["e"] = JsonNode.Baked("{\"raw\": 1}");
        Assert.Equal("""{"b":"x","a":2,"a":4,"d":0.1,"e":{"raw": 1}}""", node.ToString());
        // Sorting keeps members of the same name in their order, 2 before 4.
        Assert.Equal("""{"a":2,"a":4,"b":"x","d":0.1,"e":{"raw": 1}}""", node.ToString(false, sorted: true));
    }

    [Fact]
    public void Large_objects_find_their_members_after_changes()
    {
        JsonNode node = JsonNode.NewObject();
        for (int i = 0; i < 100; i++) node[$"n{i}"] = i;
        // Removing n50 moves the later members up, so a lookup that kept old positions would miss
        // n51. Setting n99 replaces its value and leaves the count at 99.
        node["n50"] = null;
        node["n99"] = -1;
        Assert.Equal((99, 0, 51, -1), (node.Count, node.Get("n50", 0), node.Get("n51", 0), node.Get("n99", 0)));
    }

    [Fact]
    public void Released_nodes_serve_again_and_a_shared_one_only_once()
    {
        using var scope = JsonNode.UsePool();
        JsonNode shared = "s", first = JsonNode.NewArray();
        first.Add(shared);
        // The shared node is in the array twice but may enter the pool once. Otherwise a and b
        // could be the same object and both read 2.
        first.Add(shared);
        first.Release();
        JsonNode a = 1, b = 2, again = JsonNode.NewArray();
        Assert.Same(first, again);
        Assert.Equal((0, 1L, 2L), (again.Count, a.Integer, b.Integer));
    }
}
