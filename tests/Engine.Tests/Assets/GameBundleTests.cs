/*
 * Tests the bundles and lists that a build makes for the game from the Assets and Bundles folders.
 * The tests write sources with fixed ids, build, and compare the manifests, sprite databases,
 * image sizes and memory profile in the package with what the sources call for. Where the content
 * of a bundle matters, OpenBundleOf follows the manifest from an asset's path to its stored file
 * and loads that. Faulty sources are expected to throw with file, line and reason.
 */
using System;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using Content;

namespace Engine.Tests;

public sealed class GameBundleTests : IDisposable
{
    readonly ContentFolder _content = new();

    public GameBundleTests() => TestHost.Get();

    public void Dispose()
    {
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    [Fact]
    public void Each_folder_and_each_scene_is_a_bundle_that_names_what_it_needs()
    {
        Write("Assets/Resources/Models/Low.txt", "low", "text");
        Write("Assets/Resources/Models/Tree/Top.mat", "top", """{"shader": {"a": "low"}}""");
        Write("Bundles/a1/Shared.txt", "shared", "text");
        Write("Assets/Scenes/output/Pond.engine", "pond", """{"objects": [{"components": [{"f": {"x": {"a": "top"}, "y": {"a": "shared"}}}]}]}""");
        Write("Assets/Scenes/output/Clearing.engine", "clearing", """{"objects": []}""");
        _content.Build();

        JsonNode manifest = JsonNode.Parse(_content.ReadEntry("assets/AssetBundles/AssetBundleManifest_Debug.json"))!;
        JsonNode pond = BundleOf("Assets/Scenes/output/Pond.engine"), tree = BundleOf("Assets/Resources/Models/Tree/Top.mat"),
            models = BundleOf("Assets/Resources/Models/Low.txt");
        // Pond names only top and shared, but top needs low, so the Models folder comes along and
        // stands before Models/Tree, which depends on it.
        Assert.Equal(["Bundles/a1", "Assets/Resources/Models", "Assets/Resources/Models/Tree"],
            pond["deps"]!.Children.ToArray().Select(id => manifest["bundles"]![id.Text!]!.Get("path", "")));
        // The flags count who needs a bundle, directly or not. Nobody needs Pond, and only Pond
        // needs Tree and a1. Models is needed by Tree and through it by Pond, so it has neither of
        // the two flags.
        const int Usual = 64 | 262144, NobodyNeeds = 8192, OneNeeds = 16384, Default = 16;
        Assert.Equal((14, 1 << 14, Usual | NobodyNeeds), (pond.Get("etype", 0), pond.Get("tmask", 0), pond.Get("flags", 0)));
        Assert.Equal((10, Usual | OneNeeds), (tree.Get("etype", 0), tree.Get("flags", 0)));
        Assert.Equal((11, Usual), (models.Get("etype", 0), models.Get("flags", 0)));
        // A file in Bundles/a1 is listed under Assets/Resources, as if it lay there.
        Assert.Equal(Usual | Default | OneNeeds, BundleOf("Assets/Resources/Shared.txt").Get("flags", 0));
        // Both scenes lie in one folder, yet each gets a bundle of its own.
        Assert.NotEqual(pond.Get("path", ""), BundleOf("Assets/Scenes/output/Clearing.engine").Get("path", ""));
        Assert.Null(Resources.Load("Models/Low"));

        JsonNode BundleOf(string path)
        {
            string id = manifest["assets"]!.Get(path, "");
            JsonNode bundle = manifest["bundles"]![id]!;
            // Bundles made from a folder or scene have ids of 16 characters, while one under
            // Bundles keeps its folder's name, such as a1.
            Assert.Equal(16, id.Length == 2 ? 16 : id.Length);
            Assert.NotEmpty(_content.ReadEntry($"assets/AssetBundles/{id}_{bundle.Get("fileHash", "")}.ab"));
            return bundle;
        }
    }

    /// <summary>
    /// The first two rows refer to an asset that is loaded later than they are. In the last one,
    /// a1/T.txt is listed as Assets/Resources/T.txt, a path that is already taken.
    /// </summary>
    [Theory]
    [InlineData("Resources/A.mat", "Resources/A.mat(2): error: 'Resources/A.mat' is built in")]
    [InlineData("Bundles/a1/A.mat", "Bundles/a1/A.mat(2): error: 'Bundles/a1' is loaded before the game")]
    [InlineData("Bundles/wood/A.txt", "Bundles/wood/A.txt(1): error: 'Bundles/wood' has no bundle's name")]
    [InlineData("Bundles/a1/T.txt", "T.txt(1): error: 'Bundles/a1' and 'Assets/Resources' both give the game 'Assets/Resources/T.txt'")]
    public void What_is_there_before_the_bundles_cannot_need_them(string path, string message)
    {
        Write("Assets/Resources/T.txt", "t", "text");
        Write(path, "a", path.EndsWith(".txt") ? "text" : "{\n\"shader\": {\"a\": \"t\"}}");
        Assert.Contains(message, Assert.Throws<ContentException>(() => _content.Build()).Message);
    }

    [Fact]
    public void Pictures_are_joined_into_an_atlas_and_listed_with_their_sprites_and_sizes()
    {
        Color32 red = new(255, 0, 0, 255), green = new(0, 255, 0, 255);
        const string Icons = "Assets/RawAssets/UI/AtlasSprites/Icons";
        // WritePicture writes the same uncompressed format whatever the name, so the build has to
        // know these pictures by their content and not by .png.
        _content.WritePicture(Icons + "/Acorn.png", 2, red, red);
        _content.Write(Icons + "/Acorn.png.import", """{"id": "acorn", "sprites": [{}]}""");
        _content.WritePicture(Icons + "/Leaf.png", 1, green, green, green);
        _content.Write(Icons + "/Leaf.png.import", """{"id": "leaf", "sprites": [{"border": [0, 1, 0, 1]}]}""");
        // The atlas has no picture of its own. Its sidecar alone stands for it and names the
        // folder whose pictures are joined, so here a missing source is no fault.
        _content.Write("Assets/Resources/UI/Icons.png.import", $$"""{"id": "atlas", "atlas": "{{Icons}}", "readable": true, "mips": false}""");
        _content.WritePicture("Assets/Resources/UI/Plain.png", 1, red);
        _content.Write("Assets/Resources/UI/Plain.png.import", """{"id": "plain", "sprites": [{"name": "one"}]}""");
        _content.Build();

        // The number under sheetName2Index is the place of the sheet in both sheetPath2Index and
        // sheetsDataList, so the two lists must keep the same order.
        Assert.Equal("""{"sheetPath2Index":["Assets/Resources/UI/Icons.png"],"sheetName2Index":{"Icons":{"Icons":0}}""" +
            ""","sheetsDataList":[{"Acorn":{},"Leaf":{}}]}""",
            _content.ReadEntry("assets/AtlasSpriteDatabase.json"));
        Assert.Equal("""{"sheetPath2Index":["Assets/Resources/UI/Plain.png"],"sheetName2Index":{},"sheetsDataList":[{"one":{}}]}""",
            _content.ReadEntry("assets/SpriteDatabase.json"));
        Assert.Equal("""{"root":"Assets/","Resources/UI/Icons.png":[8,5],"Resources/UI/Plain.png":[1,1]}""", _content.ReadEntry("assets/ImageInfo.json"));

        AssetBundle bundle = OpenBundleOf("Assets/Resources/UI/Icons.png");
        var leaf = (Sprite)bundle.LoadAssetWithSubAssets("Assets/Resources/UI/Icons.png", typeof(Sprite)).Single(static sprite => sprite.name == "Leaf");
        // Leaf was written one wide and three high. Its rect in the atlas must keep that size, and
        // its topmost row, at y + 2, must hold its own green.
        Assert.Equal((new Vector2(1, 3), new Vector4(0, 1, 0, 1)), (leaf.rect.size, leaf.border));
        Assert.Equal(green, leaf.texture!.GetPixel32((int)leaf.rect.x, (int)leaf.rect.y + 2));

        // A picture that is new in the folder changes the atlas.
        _content.WritePicture(Icons + "/New.png", 1, red);
        // New.png has no sidecar from the test, so a picture in an atlas folder becomes a sprite
        // under its file name by default.
        _content.Build();
        Assert.Contains("New", _content.ReadEntry("assets/AtlasSpriteDatabase.json"));
    }

    /// <summary>The second atlas used to take the place of the first, and a copy for one language that of the plain one.</summary>
    [Fact]
    public void Atlases_of_the_same_name_are_all_listed_and_each_language_has_its_own()
    {
        void WriteAtlas(string path, string folder, string sprite)
        {
            _content.WritePicture($"{folder}/Icons/{sprite}.png", 1, new Color32(255, 0, 0, 255));
            // The length of the folder keeps ids apart where sprites share a name: Leaf becomes
            // Leaf.32 in the UI folder and Leaf.48 in the localized one.
            _content.Write($"{folder}/Icons/{sprite}.png.import", $$"""{"id": "{{sprite}}.{{folder.Length}}", "sprites": [{}]}""");
            _content.Write($"{path}/Icons.png.import", $$"""{"id": "{{path.Replace('/', '.')}}", "atlas": "{{folder}}/Icons"}""");
        }
        WriteAtlas("Assets/Resources/Shop", "Assets/RawAssets/Shop/AtlasSprites", "Coin");
        WriteAtlas("Assets/Resources/UI", "Assets/RawAssets/UI/AtlasSprites", "Leaf");
        WriteAtlas("Assets/Resources/Localized/China/zh/UI", "Assets/Localized/China/zh/RawAssets/AtlasSprites", "Leaf");
        _content.Build();
        // The first atlas keeps the short key Icons. The second would overwrite it, so its full
        // path is the key, with index 1.
        Assert.Equal("""{"sheetPath2Index":["Assets/Resources/Shop/Icons.png","Assets/Resources/UI/Icons.png"]""" +
            ""","sheetName2Index":{"Icons":{"Icons":0,"Assets/Resources/UI/Icons.png":1}},"sheetsDataList":[{"Coin":{}},{"Leaf":{}}]}""",
            _content.ReadEntry("assets/AtlasSpriteDatabase.json"));
        // Localized atlases go to a file of their own, under the folder of their language, where
        // the indexes start at 0 again. Leaf may therefore occur here and in the plain list.
        Assert.Equal("""{"Localized/China/zh":{"sheetPath2Index":["Assets/Resources/Localized/China/zh/UI/Icons.png"]""" +
            ""","sheetName2Index":{"Icons":{"Icons":0}},"sheetsDataList":[{"Leaf":{}}]}}""",
            _content.ReadEntry("assets/AtlasSpriteDatabase_LocalizedPatch.json"));

        // Coin stays in the Shop folder and Leaf joins it. Both plain atlases of the group now
        // have a Leaf, and the name alone could not tell which is meant.
        WriteAtlas("Assets/Resources/Shop", "Assets/RawAssets/Shop/AtlasSprites", "Leaf");
        Assert.Contains("UI/Icons.png.import(1): error: the group 'Icons' has a sprite 'Leaf' in 'Assets/Resources/Shop/Icons.png' too",
            Assert.Throws<ContentException>(() => _content.Build()).Message);
    }

    [Fact]
    public void The_memory_profile_tells_sizes_and_all_that_comes_along()
    {
        Write("Assets/Low.mesh.asset", "low", """{"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "indices": [[0, 1, 2]]}""");
        Write("Assets/Art/Mid.mat", "mid", """{"shader": {"a": "low"}}""");
        Write("Assets/Art/Top.mat", "top", """{"shader": {"a": "mid"}}""");
        _content.Build();
        byte[] file = ReadBytes("assets/RTProfileRecords.bin");
        int Int(long at) => BitConverter.ToInt32(file, (int)at);
        // Places in the file are stored as negative 64-bit numbers, so the sign is turned to get
        // an offset from its start.
        long Place(long at) => -BitConverter.ToInt64(file, (int)at);
        // A row of the text table has 12 bytes: the length in characters, then the place. UTF-16
        // takes two bytes for each of these characters, hence the doubling.
        string Text(int number) => Encoding.Unicode.GetString(file, (int)Place(Int(12) + number * 12 + 4), Int(Int(12) + number * 12) * 2);
        string[] PathOf(int number) => [.. Numbers(Int(20) + number * 12).Select(Text)];
        // A list is a 32-bit count followed by the place of its 16-bit numbers. Paths use it to
        // name their texts, and records to name what they need.
        int[] Numbers(long row) => [.. Enumerable.Range(0, Int(row)).Select(i => (int)BitConverter.ToUInt16(file, (int)Place(row + 4) + i * 2))];

        Assert.Equal((file.Length, 2, 3, 3), (Int(0), Int(4), Int(16), Int(24)));
        Assert.Equal([["Assets", "Low", ".mesh.asset"], ["Assets", "Art", "Mid", ".mat"], ["Assets", "Art", "Top", ".mat"]], [PathOf(0), PathOf(1), PathOf(2)]);
        // Rows of this table have 16 bytes, with the list of needed assets after the first four.
        // Row 2 is Top, which needs Mid (1) and through it Low (0).
        Assert.Equal([1, 0], Numbers(Int(28) + 2 * 16 + 4));
        Assert.True(Int(Int(28)) > 3 * 12 * 2);
    }

    AssetBundle OpenBundleOf(string path)
    {
        JsonNode manifest = JsonNode.Parse(_content.ReadEntry("assets/AssetBundles/AssetBundleManifest.json"))!;
        string id = manifest["assets"]!.Get(path, "");
        byte[] file = ReadBytes($"assets/AssetBundles/{id}_{manifest["bundles"]![id]!.Get("fileHash", "")}.ab");
        Span<byte> container = file.AsSpan(StoredBundle.FindStart(file));
        // Reveal changes the bytes in place, so it has to run, and succeed, before the same span
        // is loaded.
        Assert.True(StoredBundle.Reveal(container));
        return AssetBundle.LoadFromMemory(container)!;
    }

    /// <summary>
    /// Reads an entry as raw bytes, since ReadEntry decodes text and would spoil binary data.
    /// </summary>
    byte[] ReadBytes(string entry)
    {
        using ZipArchive zip = ZipFile.OpenRead(_content.Package);
        var bytes = new MemoryStream();
        using Stream stream = zip.GetEntry(entry)!.Open();
        stream.CopyTo(bytes);
        return bytes.ToArray();
    }

    void Write(string path, string id, string content)
    {
        _content.Write(path, content);
        _content.Write(path + ".import", $$"""{"id": "{{id}}"}""");
    }
}
