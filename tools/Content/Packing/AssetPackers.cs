/*
 * Maps the extension of a source file to the packer that handles it. The static constructor fills
 * one table before the first lookup, and after that Find and TryFind only read it. TryFind answers
 * null for an unknown kind, which Find turns into a fault that names the file. Each packer is
 * created once and shared by all assets with its extensions, so it should keep nothing that
 * belongs to a single asset.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Content;

/// <summary>The packer of each kind of source, by extension. A longer extension goes before a shorter one: ".mesh.asset" before ".asset".</summary>
static class AssetPackers
{
    static readonly Dictionary<string, IAssetPacker> s_byExtension = new(StringComparer.OrdinalIgnoreCase);

    static AssetPackers()
    {
        Add(new PlainPacker(nameof(TextAsset)), ".txt", ".xml", ".json", ".lua", ".bytes", ".csv");
        Add(new PlainPacker(nameof(VideoClip)), ".mp4");
        Add(new PlainPacker(nameof(PlayableAsset)), ".playable");
        Add(new PlainPacker(nameof(ComputeShader)), ".compute");
        Add(new PlainPacker(ShaderGraphLoader.Type), ".shadergraph");

        Add(new ImagePacker(), ".png", ".tga", ".jpg", ".bmp", ".psd", ".hdr");
        Add(new ObjPacker(), ".obj");
        Add(new MeshPacker(), ".mesh.asset");

        Add(new SoundPacker(), ".wav", ".mp3", ".ogg");
        Add(new DocumentPacker(nameof(AudioMixer), "groups list") { Members = ["path text", "volume number"], Required = ["groups"] }, ".mixer");

        const string Reference = "reference {\"a\": path}";
        // DocumentCheck reads "curves", "type" and "property" by these same names, so renaming one
        // here means renaming it there.
        Add(new DocumentPacker(nameof(AnimationClip), "length number", "wrap number", "legacy true or false", "curves list", "events list")
        {
            Members =
            [
                "path text", "type text", "property text", "pre number", "post number", "keys list",
                "t number", "f text", "i number", "n number", "s text",
            ],
        }, ".anim");
        // DocumentCheck matches "from" and "to" of "transitions" against the names in "states",
        // layer by layer, and relies on these spellings.
        Add(new DocumentPacker(nameof(AnimatorController), "parameters map", "layers list")
        {
            Members =
            [
                "name text", "weight number", "blend text", $"mask {Reference}", "a text", "p text", "first text",
                "states list", $"clip {Reference}", "speed number", "loop true or false",
                "transitions list", "from text", "to text", "at number", "time number", "when list",
            ],
        }, ".controller");
        Add(new DocumentPacker(nameof(AvatarMask), "paths list"), ".mask");

        Add(new FontPacker(), ".ttf", ".otf");
        Add(new DocumentPacker(BitmapFontLoader.Type, "size whole number", "ascent number", "lineHeight number", $"material {Reference}", "glyphs list")
        {
            Required = ["size", "ascent", "lineHeight", "glyphs"],
        }, ".fontsettings");

        Add(new TemplatePacker(), ".prefab");
        Add(new ScenePacker(), ".engine");
        Add(new DocumentPacker(nameof(DataAsset), "type text", "f map") { Required = ["type"] }, ".asset");
        Add(new DocumentPacker(nameof(Material),
            "shader", "values map", "keywords list", "tags map", "queue whole number, such as 3000 for what lets light through"), ".mat");
        Add(new DocumentPacker(nameof(ShaderVariantCollection), "sets list") { Required = ["sets"] }, ".shadervariants");
        Add(new DocumentPacker(nameof(RenderTexture), "width whole number", "height whole number", "depth whole number",
            $"format one of {string.Join(", ", Enum.GetNames<RenderTextureFormat>())}", "antiAliasing whole number",
            "mipmaps true or false"), ".rendertexture");

        Add(new ShaderPacker(), ".shader");
        Add(new PlainPacker(nameof(TextAsset)), ".cginc");

        // These kinds are registered too, so that Find returns a packer holding the advice instead
        // of throwing its general fault.
        Add(new RefusedPacker("save it as .png, .tga or .hdr"), ".dds", ".exr");
        Add(new RefusedPacker("export it as .obj"), ".fbx");
    }

    internal static IAssetPacker Find(SourceAsset asset) =>
        TryFind(asset.Path) ?? throw new ContentException(asset.File, 1, "nothing packs files of this kind");

    internal static IAssetPacker? TryFind(string path)
    {
        // Starts at the first dot behind the last slash, so dots in folder names don't count, and
        // moves on one dot after each miss. "a/hero.v2.png" tries ".v2.png", then ".png";
        // "a/rock.mesh.asset" hits ".mesh.asset" before ".asset" is tried.
        for (int dot = path.IndexOf('.', path.LastIndexOf('/') + 1); dot >= 0; dot = path.IndexOf('.', dot + 1))
            if (s_byExtension.TryGetValue(path[dot..], out var packer)) return packer;
        return null;
    }

    /// <summary>
    /// Extensions need their leading dot, since TryFind cuts the path at the dot. Adding one a
    /// second time replaces its packer without an error.
    /// </summary>
    static void Add(IAssetPacker packer, params ReadOnlySpan<string> extensions)
    {
        foreach (string extension in extensions) s_byExtension[extension] = packer;
    }
}
