using System;
using System.IO;
using System.Linq;
using Content;

namespace Engine.Tests;

public sealed class ContentTests : IDisposable
{
    readonly string _folder = Directory.CreateTempSubdirectory("content-").FullName;

    public ContentTests() => TestHost.Get();

    string Package => $"{_folder}/out/base.apk";

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void ResourcesAreReadInPlaceFromThePackage()
    {
        Write("Assets/Resources/Texts/Hello.txt", "hello");
        Write("StreamingAssets/Config/plain.cfg", "plain");
        Assert.True(Build());
        Assert.Equal("plain", ReadEntry("assets/Config/plain.cfg"));

        var bundle = ZipFiles.FindStored(Package, "assets/" + BuiltinAssets.FileName)!.Value;
        BuiltinAssets.Mount(new BundleContents(BundleFile.Open(new BundleFileData(Package, bundle.Offset)), "test"));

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

    [Fact]
    public void BuildsOnlyWhatChangedAndAlwaysTheSame()
    {
        Write("Resources/A.txt", "a");
        Write("Resources/B.json", "{}");
        Assert.True(Build());
        byte[] first = File.ReadAllBytes(Package);
        string sidecar = File.ReadAllText($"{_folder}/in/Resources/A.txt.import");
        Assert.False(Build());

        Write("Resources/A.txt", "changed");
        Assert.True(Build());
        Assert.NotEqual(ReadEntry("assets/" + BuiltinAssets.BuildGuidFileName, first), ReadEntry("assets/" + BuiltinAssets.BuildGuidFileName));

        Write("Resources/A.txt", "a");
        Directory.Delete($"{_folder}/out", true);
        Assert.True(Build());
        Assert.Equal(first, File.ReadAllBytes(Package));
        Assert.Equal(sidecar, File.ReadAllText($"{_folder}/in/Resources/A.txt.import"));
    }

    [Theory]
    [InlineData("Scenes/S.engine", "{\n \"objects\": [\n {\"x\": {\"a\": \"Assets/None.png\"}}]}", "S.engine(3): error: there is no asset 'Assets/None.png'")]
    [InlineData("Scenes/S.engine", "{\n \"objects\": [\n", "S.engine(")]
    [InlineData("Models/M.fbx", "", "M.fbx(1): error: files of this kind cannot be packed")]
    [InlineData("Models/M.unknown", "", "M.unknown(1): error: nothing packs files of this kind")]
    [InlineData("Texts/A.txt.import", "{\"id\": \"1\"}", "A.txt.import(1): error: the source file is missing")]
    [InlineData("Texts/SAME.TXT", "", "differs only in letter case from")]
    [InlineData("Resources/Same.json", "", "Resources/Same.json has the same name")]
    public void FaultsNameFileAndLine(string path, string content, string message)
    {
        Write("Texts/same.txt", "");
        Write("Resources/Same.txt", "");
        Write(path, content);
        Assert.Contains(message, Assert.Throws<ContentException>(() => Build()).Message);
        Assert.False(File.Exists(Package));
    }

    bool Build() => new ContentBuild([$"{_folder}/in"], $"{_folder}/out").Run();

    void Write(string path, string content)
    {
        string file = $"{_folder}/in/{path}";
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, content);
    }

    string ReadEntry(string name, byte[]? package = null)
    {
        using var zip = new System.IO.Compression.ZipArchive(new MemoryStream(package ?? File.ReadAllBytes(Package)));
        using var reader = new StreamReader(zip.GetEntry(name)!.Open());
        return reader.ReadToEnd();
    }
}
