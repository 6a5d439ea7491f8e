/*
 * Compares JObject with the framework's dataset on one login message, once from text to a single
 * nested number and once from a finished object back to text. The objects to be written are built
 * with the class, so writing is timed without parsing.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Engine;
using Morvek.Base;
using Newtonsoft.Json.Linq;

namespace Bench;

/// <summary>The message that a native module answers a login with, as text and back.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class DatasetJson
{
    /// <summary>
    /// The time is too large for an int and the name holds escaped quotes, so both need more than
    /// the simplest path.
    /// </summary>
    const string Text = """
        {"method":"login","code":0,"time":1766448000123,"user":{"id":"u-19f3a2c7","name":"Player \"One\"","level":37,"vip":true,"ratio":0.25},
        "servers":[{"id":1,"name":"North","load":0.5},{"id":2,"name":"South","load":0.75},{"id":3,"name":"West","load":0.125}],"flags":[1,2,3,5,8,13,21,34]}
        """;

    readonly JObject _object = JObject.Parse(Text);
    readonly Dataset _dataset = Dataset.JSONToValue(JsonNode.Parse(Text))!.MoveoutDataset()!;

    [Benchmark(Baseline = true, Description = "JObject"), BenchmarkCategory("parse and read")]
    public int ParseObject() => (int)JObject.Parse(Text)["user"]!["level"]!;

    [Benchmark(Description = "dataset"), BenchmarkCategory("parse and read")]
    public int ParseDataset()
    {
        using JsonNode.PoolScope scope = JsonNode.UsePool();
        JsonNode json = JsonNode.Parse(Text)!;
        using Dataset.Value entry = Dataset.JSONToValue(json)!;
        // The nodes are given back once the value is built; what follows reads only the value. It
        // is disposed before the pool scope, since usings end in reverse order.
        json.Release();
        return entry.Get<Dataset>()!.Get<Dataset>("user")!.Get<int>("level");
    }

    [Benchmark(Baseline = true, Description = "JObject"), BenchmarkCategory("write")]
    public string WriteObject() => _object.ToString(Newtonsoft.Json.Formatting.None);

    [Benchmark(Description = "dataset"), BenchmarkCategory("write")]
    public string WriteDataset() => _dataset.ToJSONString(false);
}
