/*
 * Tests the stored asset paths of a level: how GOU_AssetPathList hands them out and how
 * AssetReferencePath values are ordered and compared. The component is filled from JSON as a saved
 * record would be, and the ordering test needs nothing but the values themselves.
 */
using System.Collections.Generic;
using System.Linq;
using Engine;
using ZUVovadar;

namespace Morvek.Tests.Scenes;

public class AssetPathListTests
{
    public AssetPathListTests() => TestHost.Get();

    [Fact]
    public void Stored_paths_are_added_to_the_list_that_is_there()
    {
        var owner = new GameObject("level");
        var paths = owner.AddComponent<GOU_AssetPathList>()!;
        List<AssetReferencePath>? list = null;
        // With nothing stored the method answers false and does not create a list for the caller.
        Assert.False(paths.TryGetPathList(ref list));
        Assert.Null(list);
        RecordJson.ReadInto("""{"m_pathList": [{"assetPath": {"loaderType": 1, "path": "Rock"}}, {"assetPath": {"loaderType": 2, "path": "Fire/Big"}}]}""",
            paths);
        // The list already holds an entry, which has to stay first with the stored paths behind
        // it. It names no loader and so reads as Default, while the numbers 1 and 2 in the JSON
        // read as Prefab and VFX.
        list = [new AssetReferencePath { path = "old" }];
        Assert.True(paths.TryGetPathList(ref list));
        Assert.Equal(["Default old", "Prefab Rock", "VFX Fire/Big"], list!.Select(static path => $"{path.loaderType} {path.path}"));
        EngineObject.DestroyImmediate(owner);
    }

    [Fact]
    public void Paths_are_ordered_by_loader_then_by_text_and_differ_in_any_field()
    {
        var a = new AssetReferencePath { loaderType = LoaderType.Prefab, fullPath = "b", assetType = "x" };
        var b = a with { assetType = "y" };
        // The text "a" sorts before "b", yet c must come last, because the loader is compared
        // before the text. Between a and b only the asset type differs, and "x" goes before "y".
        var c = a with { loaderType = LoaderType.VFX, fullPath = "a" };
        Assert.Equal([a, b, c], new[] { c, b, a }.Order());
        Assert.NotEqual(a, b);
        Assert.Equal(0, (a with { guid = "" }).CompareTo(a));
    }
}
