/*
 * Builds the JSON text of a scene with 1,000 objects, packs it into a bundle in memory and times
 * loading that scene again and again. The baseline parses the same text and makes no objects, so
 * it shows how much of the load could be due to JSON alone.
 */
using System.Text;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Engine;

namespace Bench;

/// <summary>Loading a scene of 1,000 objects with 2,000 components from an open bundle, in place of the same scene.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Scenes
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly byte[] _text = Encoding.UTF8.GetBytes(MakeText());
    AssetBundle _bundle = null!;

    [GlobalSetup]
    public void Setup()
    {
        // Load asks for the scene as Thousand, the file name of this path without folder and
        // extension.
        var writer = new BundleWriter { Scene = "Assets/Thousand.engine" };
        writer.Add(new BundleEntry(writer.Scene, nameof(Scene), "thousand"), _text);
        _bundle = AssetBundle.LoadFromMemory(writer.ToArray())!;
    }

    [GlobalCleanup]
    public void CleanUp() => _bundle.Unload(true);

    [Benchmark(Baseline = true, Description = "parse the text")]
    public void Parse() => JsonDocument.Parse(_text).Dispose();

    [Benchmark(Description = "load, wake, destroy the old")]
    public void Load()
    {
        SceneManager.LoadScene("Thousand");
        // The step belongs to the measured time, so that work left by LoadScene for the next frame
        // is counted too.
        _host.Step(0.001);
    }

    static string MakeText()
    {
        string type = TypeNames.Of(typeof(Item));
        var text = new StringBuilder("""{"id": "thousand", "objects": [""");
        for (int i = 0; i < 1000; i++)
        {
            // Integer division rounds down to the ten: object 27 gets parent 20, while 20 gets
            // itself and is written with null as a root. That makes 100 roots with nine children
            // each, every root ahead of its children in the text.
            int parent = i / 10 * 10;
            // With two dollar signs, values go in double braces and single braces stay part of the
            // JSON.
            text.Append(i == 0 ? "" : ",").Append($$"""
                {"id": "o{{i}}", "parent": {{(parent == i ? "null" : $"\"o{parent}\"")}}, "name": "Object {{i}}", "layer": 8, "tag": "Player", "components": [
                  {"id": "t{{i}}", "type": "Engine.Transform, Engine", "f": {
                    "localPosition": [{{i}}, 0.5, -2.25], "localRotation": [0, 0, 0, 1], "localScale": [1, 1, 1] } },
                  {"id": "c{{i}}", "type": "{{type}}", "f": {
                    "Owner": {"o": "o{{parent}}"}, "Title": "Item {{i}}", "Price": 12.5, "Tint": [1, 0.5, 0.25, 1], "Count": {{i}} } }]}
                """);
        }
        return text.Append("]}").ToString();
    }

    sealed class Item : Behaviour
    {
        public Transform? Owner;
        public string Title = "";
        public float Price;
        public Color Tint;
        public int Count;

        void Awake() => Count++;
    }
}
