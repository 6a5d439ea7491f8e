/*
 * Compares the engine's JsonNode with System.Text.Json and Newtonsoft on one manifest text. The
 * constructor makes the text and parses it three ways, so the print benchmarks time only printing,
 * while the read benchmarks parse again and then walk the whole tree with a Sum for their type.
 */
using System.Linq;
using BenchmarkDotNet.Attributes;
using Engine;
using Newtonsoft.Json.Linq;
using SystemNode = System.Text.Json.Nodes.JsonNode;

namespace Bench;

/// <summary>A manifest of 2000 assets: reading it and looking at every value, and printing it.</summary>
public class JsonNodes
{
    readonly string _text;
    readonly JsonNode _node;
    readonly SystemNode _system;
    readonly JObject _newtonsoft;

    public JsonNodes()
    {
        // A fixed seed gives the same text in each process, so results can be compared.
        var random = new System.Random(1);
        _text = "{\"assets\":[" + string.Join(',', Enumerable.Range(0, 2000).Select(i =>
            $$"""{"path":"assets/models/hero_{{i}}/mesh.fbx","size":{{random.Next()}},"scale":{{random.NextDouble():F4}}""" +
            $$""","deps":[{{i}},{{i + 1}}],"on":true,"tag":null}""")) + "]}";
        (_node, _system, _newtonsoft) = (JsonNode.Parse(_text)!, SystemNode.Parse(_text)!, JObject.Parse(_text));
    }

    [Benchmark(Baseline = true)] public long Read() => Sum(JsonNode.Parse(_text)!);
    [Benchmark] public long ReadSystemTextJson() => Sum(SystemNode.Parse(_text));
    [Benchmark] public long ReadNewtonsoft() => Sum(JObject.Parse(_text));
    [Benchmark] public int Print() => _node.ToString().Length;
    [Benchmark] public int PrintSystemTextJson() => _system.ToJsonString().Length;
    [Benchmark] public int PrintNewtonsoft() => _newtonsoft.ToString(Newtonsoft.Json.Formatting.None).Length;

    /// <summary>
    /// Adds a node's integer and the length of its text, then does the same for its children; a
    /// node without text counts 0 for it. The total is long because 2,000 random sizes go far
    /// beyond an int.
    /// </summary>
    static long Sum(JsonNode node)
    {
        long sum = node.Integer + (node.Text?.Length ?? 0);
        foreach (JsonNode child in node.Children) sum += Sum(child);
        return sum;
    }

    /// <summary>
    /// The order of the arms matters: an integer is taken as long, while 0.25 fails there, is read
    /// as double and cut to 0. Booleans and nulls fall through to 0.
    /// </summary>
    static long Sum(SystemNode? node) => node switch
    {
        System.Text.Json.Nodes.JsonObject members => members.Sum(member => Sum(member.Value)),
        System.Text.Json.Nodes.JsonArray items => items.Sum(Sum),
        System.Text.Json.Nodes.JsonValue value when value.TryGetValue(out long integer) => integer,
        System.Text.Json.Nodes.JsonValue value when value.TryGetValue(out double number) => (long)number,
        System.Text.Json.Nodes.JsonValue value when value.TryGetValue(out string? text) => text.Length,
        _ => 0,
    };

    /// <summary>
    /// A JProperty is itself a JContainer, so its arm must stand first. Arrays and objects add up
    /// their children, so "deps":[3,4] gives 7.
    /// </summary>
    static long Sum(JToken token) => token switch
    {
        JProperty property => Sum(property.Value),
        JContainer container => container.Children().Sum(Sum),
        { Type: JTokenType.Integer } => (long)token,
        { Type: JTokenType.Float } => (long)(double)token,
        { Type: JTokenType.String } => ((string)token!).Length,
        _ => 0,
    };
}
