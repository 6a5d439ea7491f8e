/*
 * Checks how datasets turn into JSON text and back. Tests build a dataset by hand or parse text
 * through the Read helper, then compare the written text or the kinds of the stored entries. The
 * node tree from the parser is the step between text and dataset.
 */
using System.Linq;
using Engine;

namespace Morvek.Base.Tests.Datasets;

public class DatasetJsonTests
{
    [Fact]
    public void Array_part_follows_the_names()
    {
        // The vector and the empty nested dataset leave no trace in the text, so 1 and 3 close up.
        // The __arraypart name appears because named entries exist; an array alone is written as a
        // plain list.
        Dataset set = new Dataset().Add("b", true).Add("d", 0.1).Add("empty", new Dataset()).Add(1).Add(Vector3.one).Add(3);
        Assert.Equal("{\"b\":true,\"d\":0.1,\"__arraypart\":[1,3]}", set.ToJSONString(false));
        Assert.Equal("[]", new Dataset().Add(Vector3.one).ToJSONString(false));
        Assert.Equal("{}", new Dataset().ToJSONString(true));
    }

    [Fact]
    public void Empty_places_stay_where_they_are()
    {
        const string Bag = "{\"slots\":[null,\"acorn\",null,\"nut\",null]}";
        using Dataset.Value entry = Read(Bag);
        Assert.Equal(Bag, entry.Get<Dataset>()!.ToJSONString(false));
    }

    [Fact]
    public void Numbers_take_the_smallest_kind()
    {
        using Dataset.Value entry = Read("""{"a":2147483647,"b":2147483648,"c":-2147483649,"d":1.5,"e":null,"f":"x","a":"twice","":1}""");
        Dataset set = entry.Get<Dataset>()!;
        Assert.Equal(Dataset.Type.HashTable, set.type);
        // The second "a" replaces the value but keeps the first place, and the empty name is
        // dropped.
        Assert.Equal(["a", "b", "c", "d", "e", "f"], set.GetTableKeys()!);
        Assert.Equal("String Int64 Int64 Single Null String",
            string.Join(' ', set.GetTableKeys()!.Select(name => set.GetValue(name)!.ToString().Split(' ')[0])));
        Assert.Equal((int.MaxValue, 2147483648), (Read("2147483647").Get<int>(), set.Get<long>("b")));
    }

    [Fact]
    public void Text_too_deep_is_cut_not_fatal()
    {
        JsonNode deep = 1;
        // Wraps the number 1 in 5000 arrays, far more than the roughly 250 levels that survive the
        // conversion.
        for (int i = 0; i < 5000; i++)
        {
            JsonNode outer = JsonNode.NewArray();
            outer.Add(deep);
            deep = outer;
        }
        using Dataset.Value entry = Dataset.JSONToValue(deep)!;
        int levels = 0;
        for (Dataset? set = entry.Get<Dataset>(); set != null; set = set.Get<Dataset>(0)) levels++;
        Assert.InRange(levels, 250, 257);
        Assert.StartsWith("[[[", entry.Get<Dataset>()!.ToJSONString(false));
        Assert.Null(Dataset.JSONToValue(JsonNode.Baked("{")));
        Assert.Equal(5, Dataset.JSONToValue(JsonNode.Baked("[5]"))!.Get<Dataset>()!.Get<int>(0));
    }

    static Dataset.Value Read(string json) => Dataset.JSONToValue(JsonNode.Parse(json))!;
}
