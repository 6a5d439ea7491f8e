/*
 * Tests the build of built-in resources from source files to package and back. Each test writes
 * sources into its own ContentFolder, runs the build, and then checks the package, the loaded
 * assets or the message of the ContentException. Build returns whether there was anything to do,
 * so false is a result to check too, while a fault in the sources throws.
 */
using System;
using System.IO;
using System.Linq;
using Content;

namespace Engine.Tests;

public sealed class ContentTests : IDisposable
{
    readonly ContentFolder _content = new();

    public ContentTests() => TestHost.Get();

    public void Dispose() => _content.Dispose();

    [Fact]
    public void Resources_are_read_in_place_from_the_package()
    {
        _content.Write("Program/Resources/Texts/Hello.txt", "hello");
        _content.Write("StreamingAssets/Config/plain.cfg", "plain");
        Assert.True(_content.Build());
        Assert.Equal("plain", _content.ReadEntry("assets/Config/plain.cfg"));

        // The bundle is opened at its offset inside the package, without unpacking it to a file.
        // It has to be mounted before the lookups below, which go through Resources.
        BuiltinAssets.Mount(new BundleContents(BundleFile.Open(new BundleFileData(_content.Package, _content.BuiltinOffset)), "test"));

        // The path starts after the Resources folder, drops the extension and ignores letter case,
        // so texts/Hello and Texts/Hello give the same object.
        var text = Resources.Load<TextAsset>("texts/Hello")!;
        Assert.Equal("hello", text.text);
        Assert.Same(text, Resources.LoadAll("Texts/Hello").Single());
        Assert.Null(Resources.Load("Texts/Hello", typeof(Texture2D)));
        Assert.Null(Resources.Load("Texts/None"));

        var request = Resources.LoadAsync("Texts/None");
        Assert.False(request.isDone);
        while (!request.isDone) TestHost.Get().Step(0.01);
        Assert.Null(request.asset);
    }

    /// <summary>Some systems write an "ä" in the name of a file as two letters.</summary>
    [Fact]
    public void A_file_is_found_however_its_accents_are_stored()
    {
        _content.Write("Resources/Ba\u0308ume.txt", "green");
        _content.Write("Resources/Wald.asset", """{"type": "Any", "f": {"trees": {"a": "Resources/Bäume.txt"}, "same": {"a": "Resources/Ba\u0308ume.txt"}}}""");
        AssetBundle bundle = _content.BuildAndOpen();
        Assert.Equal("green", bundle.Read("Resources/Bäume.txt"));
        bundle.Unload(true);
        // The first file is still there, so two files now share one name. The expected text starts
        // after the accented letter and leaves open which spelling is reported.
        _content.Write("Resources/Bäume.txt", "blue");
        Assert.Contains("ume.txt(1): error: another file has the same name", Assert.Throws<ContentException>(() => _content.Build()).Message);
    }

    [Fact]
    public void Builds_only_what_changed_and_always_the_same()
    {
        _content.Write("Resources/A.txt", "a");
        _content.Write("Resources/B.json", "{}");
        Assert.True(_content.Build());
        byte[] first = File.ReadAllBytes(_content.Package);
        string sidecar = File.ReadAllText(_content.Source("Resources/A.txt.import"));
        // The first build left A.txt.import beside the source, which must not count as a change.
        Assert.False(_content.Build());

        _content.Write("Resources/A.txt", "changed");
        Assert.True(_content.Build());
        Assert.NotEqual(_content.ReadEntry("assets/" + BuiltinAssets.BuildGuidFileName, first),
            _content.ReadEntry("assets/" + BuiltinAssets.BuildGuidFileName));

        // All is built anew from the old text and must match byte for byte, so nothing that varies
        // between runs may get into the package.
        _content.Write("Resources/A.txt", "a");
        _content.DeleteOutput();
        Assert.True(_content.Build());
        Assert.Equal(first, File.ReadAllBytes(_content.Package));
        Assert.Equal(sidecar, File.ReadAllText(_content.Source("Resources/A.txt.import")));
    }

    [Fact]
    public void A_file_counts_by_what_is_in_it_and_those_of_editors_do_not()
    {
        _content.Write("Resources/A.txt", "old");
        _content.Write("Resources/.A.txt.swp", "");
        _content.Write("Resources/A.txt~", "");
        Assert.True(_content.Build());
        Assert.False(File.Exists(_content.Source("Resources/A.txt~.import")));

        // Both texts are three bytes long and get the same time, so only the content shows the
        // change.
        DateTime time = File.GetLastWriteTimeUtc(_content.Source("Resources/A.txt"));
        _content.Write("Resources/A.txt", "new");
        File.SetLastWriteTimeUtc(_content.Source("Resources/A.txt"), time);
        Assert.True(_content.Build());
        _content.Write("Resources/B.txt~", "");
        Assert.False(_content.Build());
    }

    [Theory]
    [InlineData("Scenes/S.engine", "{\n \"objects\": [\n {\"x\": {\"a\": \"Assets/None.png\"}}]}", "S.engine(3): error: there is no asset 'Assets/None.png'")]
    [InlineData("Scenes/S.engine", "{\n \"objects\": [\n", "S.engine(")]
    [InlineData("Models/M.fbx", "", "M.fbx(1): error: files of this kind cannot be packed")]
    [InlineData("Models/M.unknown", "", "M.unknown(1): error: nothing packs files of this kind")]
    [InlineData("Texts/A.txt.import", "{\"id\": \"1\"}", "A.txt.import(1): error: the source file is missing")]
    [InlineData("Texts/SAME.TXT", "", "differs only in letter case from")]
    [InlineData("Resources/Same.json", "", "Resources/Same.json has the same name")]
    public void Faults_name_file_and_line(string path, string content, string message)
    {
        _content.Write("Texts/same.txt", "");
        _content.Write("Resources/Same.txt", "");
        _content.Write(path, content);
        Assert.Contains(message, Assert.Throws<ContentException>(() => _content.Build()).Message);
        Assert.False(File.Exists(_content.Package));
    }
}
