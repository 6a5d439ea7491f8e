/*
 * Builds a small game with the resource versions 2 and 3 and compares the entries of the packages
 * that come out. Version 3 also holds what version 2 brought. The constructor writes the same
 * sources for each test, and each test then builds, changes files or adds a forbidden one.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using Content;

namespace Engine.Tests;

/// <summary>An update is laid over the game's sources, and packed as a whole: what it does not touch stays the same, byte for byte.</summary>
public sealed class UpdateTests : IDisposable
{
    readonly ContentFolder _content = new();

    public UpdateTests()
    {
        TestHost.Get();
        _content.Write("Assets/Resources/Things/Lamp.txt", "lamp");
        _content.Write("Assets/Resources/Places/Wood.txt", "wood");
        _content.Write("Resources/Start.txt", "start");
        _content.Write("StreamingAssets/Tables/A.json", "1");
        _content.Write("Updates/2/Assets/Resources/Things/Lamp.txt", "brighter lamp");
        _content.Write("Updates/2/Assets/Resources/New/Star.txt", "star");
        // A file that only keeps the folder in version control must cause neither an error nor an
        // entry that the counts below would notice.
        _content.Write("Updates/2/.gitkeep", "");
        // Only version 3 touches this table, so the package and version 2 must both still hold
        // "1".
        _content.Write("Updates/3/StreamingAssets/Tables/A.json", "2");
    }

    public void Dispose() => _content.Dispose();

    [Fact]
    public void Versions_differ_in_what_their_updates_bring()
    {
        Assert.True(_content.Build());
        var (first, second, third) = (Entries(_content.Package), Entries(_content.Update(2)), Entries(_content.Update(3)));

        // Only names are compared, so a bundle with other content shows up because its name is
        // another. The two fresh ones are that of the changed lamp and that of the new star; the
        // one that is gone held the old lamp, while the wood keeps its name.
        string[] fresh = [.. second.Except(first).Where(static entry => entry.EndsWith(".ab", StringComparison.Ordinal))];
        Assert.Equal(2, fresh.Length);
        Assert.Single(first.Except(second), static entry => entry.EndsWith(".ab", StringComparison.Ordinal));
        // The star came with version 2 and must not be lost in version 3.
        Assert.Contains("Assets/Resources/New/Star.txt", Read(_content.Update(3), "AssetBundles/AssetBundleManifest.json"));
        // It keeps the id by which others know it.
        Assert.False(File.Exists(_content.Source("Updates/2/Assets/Resources/Things/Lamp.txt.import")));

        Assert.Empty(second.Where(static entry => entry.EndsWith(".ab", StringComparison.Ordinal)).Except(third));
        Assert.Equal(["1", "1", "2"], new[] { _content.Package, _content.Update(2), _content.Update(3) }.Select(package => Read(package, "Tables/A.json")));
        Assert.DoesNotContain(second, static entry => entry.StartsWith("assets/engine/", StringComparison.Ordinal));
    }

    /// <summary>A game that has version 3 looks for a newer one only, unless its package is another.</summary>
    [Fact]
    public void A_change_in_an_update_alone_makes_a_new_package()
    {
        _content.Build();
        string before = Guid();
        // Build returns false when nothing has changed since the last one.
        Assert.False(_content.Build());
        _content.Write("Updates/3/StreamingAssets/Tables/A.json", "3");
        Assert.True(_content.Build());
        Assert.NotEqual(before, Guid());

        // Reads the package as it is at the moment of the call, so the first value has to be taken
        // before the next build.
        string Guid() => _content.ReadEntry("assets/" + BuiltinAssets.BuildGuidFileName);
    }

    /// <summary>
    /// The first two files lie where an update cannot bring anything. The third may be there, but
    /// it needs a shader from outside, and the answer names that shader, not the material.
    /// </summary>
    [Theory]
    [InlineData("Tables/A.json", "Updates/2/Tables/A.json(1): error: an update can only bring what lies in Assets/")]
    [InlineData("Resources/Start.txt", "Updates/2/Resources/Start.txt(1): error: an update can only bring")]
    [InlineData("Assets/Resources/New/Paint.mat", "Shaders/Unused.shader(1): error: resource version 2 needs this as it is here")]
    public void What_no_installed_game_would_get_is_refused(string file, string answer)
    {
        const string Shader = "@shader Unused\n@pass\n@vertex\nvoid main() { gl_Position = vec4(0); }\n@fragment\nvoid main() { fragColor = vec4(1); }\n";
        _content.Write("Shaders/Unused.shader", Shader);
        _content.Write("Updates/2/" + file, """{"shader": {"a": "Shaders/Unused.shader"}}""");
        Assert.Contains(answer, Assert.Throws<ContentException>(() => _content.Build()).Message);
    }

    string Read(string package, string name) => _content.ReadEntry("assets/" + name, File.ReadAllBytes(package));

    static List<string> Entries(string package)
    {
        using ZipArchive zip = ZipFile.OpenRead(package);
        // The names are copied into a list before the archive is closed; a lazy query would read
        // it too late.
        return [.. zip.Entries.Select(static entry => entry.FullName)];
    }
}
