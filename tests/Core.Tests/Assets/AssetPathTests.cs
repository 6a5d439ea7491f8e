/*
 * Checks how asset paths are read and completed: which asset type an extension stands for, what
 * full path and type a short request comes to, where a variant folder is put in, and which loader
 * a full path belongs to. The tests are tables of inputs and results and share no state. Two of
 * them write into a TextBuilder that is passed by reference and given back with Dispose after the
 * comparison.
 */
using System;
using Engine;
using Morvek.Core;
using ZUVovadar;

namespace Morvek.Tests.Assets;

public class AssetPathTests
{
    /// <summary>
    /// The last extension decides, whatever its case, except that ".asset" defers to an extension
    /// before it: "rock.mesh.asset" is a Mesh, while "x.foo.asset" stays Generic. A dot in a folder
    /// name or at the start of the file name makes no extension, and a NUL ends the path, so ".mat"
    /// behind it is not seen. An unknown extension of 15 characters is still Generic, one of 16 is
    /// Unknown.
    /// </summary>
    [Theory]
    [InlineData("ui/bg.PNG", AssetType.Texture)]
    [InlineData("fx/rock.mesh.asset", AssetType.Mesh)]
    [InlineData("fx/x.foo.asset", AssetType.Generic)]
    [InlineData("table.asset", AssetType.Generic)]
    [InlineData("dir.v2/file", AssetType.Unknown)]
    [InlineData(".png", AssetType.Unknown)]
    [InlineData("a.png\0.mat", AssetType.Texture)]
    [InlineData("a.fifteenletters1", AssetType.Generic)]
    [InlineData("a.sixteenletters12", AssetType.Unknown)]
    [InlineData("", AssetType.Unknown)]
    public void The_extension_tells_the_type(string path, AssetType type) => Assert.Equal(type, AssetPaths.ClassifyAsset(path));

    /// <summary>
    /// A path that begins with "Assets/" is kept as it is, even with a variant. Otherwise the root,
    /// the variant and an extension that suits the type are added; without a type, GameObject and
    /// ".prefab" are taken. The ".5" of "Lamp 1.5" is no known extension, so ".prefab" still
    /// follows it, whereas ".fbx" and ".csv" stay.
    /// </summary>
    [Theory]
    [InlineData("ui/main", null, "zh", "Assets/Resources/zh/ui/main.prefab", typeof(GameObject))]
    [InlineData("Assets/UI/a.PNG", null, "zh", "Assets/UI/a.PNG", typeof(Texture))]
    [InlineData("fx/run", typeof(AnimationClip), null, "Assets/Resources/fx/run.anim", typeof(AnimationClip))]
    [InlineData("fx/step", typeof(AudioClip), null, "", typeof(AudioClip))]
    [InlineData("a", typeof(Camera), null, "Assets/Resources/a.prefab", typeof(Camera))]
    [InlineData("a", typeof(PlayableAsset), null, "Assets/Resources/a.playable", typeof(PlayableAsset))]
    [InlineData("a", typeof(Sprite), null, "Assets/Resources/a.png", typeof(Sprite))]
    [InlineData("Lamp 1.5", typeof(GameObject), null, "Assets/Resources/Lamp 1.5.prefab", typeof(GameObject))]
    [InlineData("Lamp v.New", typeof(Light), null, "Assets/Resources/Lamp v.New.prefab", typeof(Light))]
    [InlineData("Lamp 1.5", null, null, "Assets/Resources/Lamp 1.5.prefab", typeof(GameObject))]
    [InlineData("Lamp 1.5.fbx", typeof(GameObject), null, "Assets/Resources/Lamp 1.5.fbx", typeof(GameObject))]
    [InlineData("list.csv", typeof(TextAsset), null, "Assets/Resources/list.csv", typeof(TextAsset))]
    public void What_a_caller_leaves_out_is_filled_in(string path, Type? type, string? variant, string fullPath, Type loaded)
    {
        var given = new LoadParams(path, type);
        var text = new TextBuilder();
        // The builder stays empty for a request without a full path, and the AudioClip row expects
        // just that.
        if (given.hasFullPath) given.AppendRooted(ref text, variant);
        Assert.Equal((fullPath, loaded), (text.ToString(), given.type));
        text.Dispose();
    }

    /// <summary>
    /// The place of the variant depends on the root: behind "Assets/Resources/Default/" or
    /// "Assets/" if the path brings that root along, but before "Default/" if the path is a short
    /// one.
    /// </summary>
    [Theory]
    [InlineData("Default/ui/icon.png", "Assets/Resources/hd/Default/ui/icon.png")]
    [InlineData("Assets/Resources/Default/ui/icon.png", "Assets/Resources/Default/hd/ui/icon.png")]
    [InlineData("Assets/ui/icon.png", "Assets/hd/ui/icon.png")]
    public void Variants_have_folders_of_their_own(string path, string fullPath)
    {
        var text = new TextBuilder();
        AssetPaths.AppendFullPath(ref text, path, "hd");
        Assert.Equal(fullPath, text.ToString());
        text.Dispose();
    }

    /// <summary>
    /// What is left of the path differs by loader: the VFX row loses its "LOD_VFX" folder, the
    /// Prefab row keeps "Prefab", an atlas sprite is named by "@" and its folder, a scene by its
    /// bare file name, and the UIAsset row gets an empty path.
    /// </summary>
    [Theory]
    [InlineData("Assets/Resources/LOD_VFX/Fire/Big.prefab", AssetPathType.ResourcesPrefab, LoaderType.VFX, "Fire/Big")]
    [InlineData("Assets/Resources/Prefab/Hero.prefab", AssetPathType.ResourcesPrefab, LoaderType.Prefab, "Prefab/Hero")]
    [InlineData("Assets/Resources/Default/UI/Texture/x.png", AssetPathType.Resources, LoaderType.UIAsset, "")]
    [InlineData("Assets/RawAssets/Main/AtlasSprites/Icons/a.png", AssetPathType.Project, LoaderType.AtlasSprite, "@Icons")]
    [InlineData("Assets/Scenes/output/Pond.engine", AssetPathType.Project, LoaderType.Scene, "Pond")]
    public void A_path_tells_which_loader_serves_it(string fullPath, AssetPathType pathType, LoaderType loader, string path)
    {
        AssetReferencePath made = AssetReferencePath.CreateFromFullPath(fullPath);
        Assert.Equal((pathType, loader, path), (made.pathType, made.loaderType, made.path));
    }
}
