/*
 * Tests how folders under Bundles become asset bundles. The sources get fixed ids through their
 * sidecars, so that they can refer to each other by id, and the checks read the manifest from the
 * package or expect the build to throw.
 */
using System;
using System.Linq;
using Content;

namespace Engine.Tests;

public sealed class DefaultBundleTests : IDisposable
{
    readonly ContentFolder _content = new();

    public void Dispose() => _content.Dispose();

    [Fact]
    public void Bundles_are_packed_with_a_manifest_that_names_first_what_others_need()
    {
        Write("a1/UI/top.mat", "top", """{"shader": {"a": "mid"}}""");
        Write("b2/mid.mat", "mid", """{"shader": {"a": "low"}}""");
        Write("c3/low.txt", "low", "text");
        _content.Build();

        JsonNode manifest = JsonNode.Parse(_content.ReadEntry("assets/AssetBundles/DefaultAssetBundleManifest.json"))!;
        Assert.Equal("a1", manifest["assets"]!.Get("Assets/Resources/UI/top.mat", ""));
        JsonNode first = manifest["bundles"]!["a1"]!;
        // Top needs mid and mid needs low, so a1 lists c3 as well, though only indirectly needed,
        // and lists it before b2, which depends on it.
        Assert.Equal(["c3", "b2"], first["deps"]!.Children.ToArray().Select(id => id.Text));
    }

    /// <summary>
    /// The rows are a name that is no hexadecimal number, zero, 17 digits where 64 bits hold 16,
    /// and two names of equal value, 1 and 01.
    /// </summary>
    [Theory]
    [InlineData("shop/a.txt")]
    [InlineData("0/a.txt")]
    [InlineData("12345678901234567/a.txt")]
    [InlineData("1/a.txt", "01/b.txt")]
    public void Folders_that_the_game_could_not_tell_apart_are_refused(params string[] files)
    {
        foreach (string file in files) _content.Write("Bundles/" + file, "text");
        Assert.Throws<ContentException>(() => _content.Build());
    }

    void Write(string path, string id, string content)
    {
        _content.Write("Bundles/" + path, content);
        _content.Write($"Bundles/{path}.import", $$"""{"id": "{{id}}"}""");
    }
}
