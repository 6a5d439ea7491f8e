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
        Add(new PlainPacker(nameof(AudioMixer)), ".mixer");

        Add(new DocumentPacker(nameof(AnimationClip), "length", "wrap", "legacy", "curves", "events")
        {
            Members = ["path", "type", "property", "pre", "post", "keys", "t", "f", "i", "n", "s"],
        }, ".anim");
        Add(new DocumentPacker(nameof(AnimatorController), "parameters", "layers")
        {
            Members =
            [
                "name", "weight", "blend", "mask", "a", "p", "first",
                "states", "clip", "speed", "loop",
                "transitions", "from", "to", "at", "time", "when",
            ],
        }, ".controller");
        Add(new DocumentPacker(nameof(AvatarMask), "paths"), ".mask");

        Add(new FontPacker(), ".ttf", ".otf");
        Add(new DocumentPacker(BitmapFontLoader.Type, "size", "ascent", "lineHeight", "material", "glyphs"), ".fontsettings");

        Add(new TemplatePacker(), ".prefab");
        Add(new ScenePacker(), ".engine");
        Add(new DocumentPacker(nameof(DataAsset), "type", "f"), ".asset");
        Add(new DocumentPacker(nameof(Material), "shader", "values", "keywords", "tags", "queue"), ".mat");
        Add(new DocumentPacker(nameof(ShaderVariantCollection), "sets"), ".shadervariants");
        Add(new DocumentPacker(nameof(RenderTexture), "width", "height", "depth", "format", "antiAliasing", "mipmaps"), ".rendertexture");

        Add(new ShaderPacker(), ".shader");
        Add(new PlainPacker(nameof(TextAsset)), ".cginc");

        Add(new RefusedPacker("save it as .png, .tga or .hdr"), ".dds", ".exr");
        Add(new RefusedPacker("export it as .obj"), ".fbx");
    }

    internal static IAssetPacker Find(SourceAsset asset) =>
        TryFind(asset.Path) ?? throw new ContentException(asset.File, 1, "nothing packs files of this kind");

    internal static IAssetPacker? TryFind(string path)
    {
        for (int dot = path.IndexOf('.', path.LastIndexOf('/') + 1); dot >= 0; dot = path.IndexOf('.', dot + 1))
            if (s_byExtension.TryGetValue(path[dot..], out var packer)) return packer;
        return null;
    }

    static void Add(IAssetPacker packer, params ReadOnlySpan<string> extensions)
    {
        foreach (string extension in extensions) s_byExtension[extension] = packer;
    }
}
