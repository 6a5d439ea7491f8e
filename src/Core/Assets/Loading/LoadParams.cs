using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>A path and a type as a caller gave them, with what was missing: the type by the extension, or the extension by the type.</summary>
public readonly ref struct LoadParams
{
    readonly ReadOnlySpan<char> _path;
    readonly int _dot;
    readonly string? _extension;

    public LoadParams(ReadOnlySpan<char> filePath, Type? type)
    {
        _path = NTStringComparer.Logical(filePath);
        _dot = AssetPaths.IndexOfExtension(_path);
        if (_dot >= 0 && IsPartOfName(_path[_dot..], type)) _dot = -1;
        if (_dot >= 0)
        {
            this.type = type ?? AssetPaths.GetTypeFromAssetType(AssetPaths.ClassifyAssetByExt(_path[_dot..]));
            return;
        }
        this.type = type ?? typeof(GameObject);
        _extension = UsualExtension(this.type);
        if (this.type != typeof(Sprite) && this.type != typeof(Texture2D)) return;
        ULogFile.Shared.instance.LogError("No file extension specified for {0} asset: {1}", this.type.Name, _path.ToString());
        _extension = ".png";
    }

    public Type type { get; }

    /// <summary>False when no extension is known: only the built-in resources can have the asset then.</summary>
    public bool hasFullPath => _dot >= 0 || _extension != null;

    public ReadOnlySpan<char> fullPathWithoutExt => _dot >= 0 ? _path[.._dot] : _path;

    /// <summary>Appends the whole path. One that was given with its root stays as it is, whatever the variant.</summary>
    public void AppendRooted(ref TextBuilder text, string? variant)
    {
        if (_path.StartsWith(AssetPaths.AssetsRoot)) text.Append(_path);
        else AssetPaths.AppendFullPath(ref text, _path, variant);
        text.Append(_extension);
    }

    /// <summary>The whole path in the variant's folder.</summary>
    public void AppendFullPath(ref TextBuilder text, string? variant)
    {
        AssetPaths.AppendFullPath(ref text, _path, variant);
        text.Append(_extension);
    }

    /// <summary>"Lamp 1.5" has no extension: no file has one of digits alone, and templates have those that are known.</summary>
    static bool IsPartOfName(ReadOnlySpan<char> ending, Type? type) => !AssetPaths.IsKnownExtension(ending)
        && (ending.Length > 1 && !ending[1..].ContainsAnyExceptInRange('0', '9') || type != null && UsualExtension(type) == AssetLoader.PrefabExt);

    static string? UsualExtension(Type type)
    {
        if (type == typeof(GameObject) || typeof(Component).IsAssignableFrom(type)) return AssetLoader.PrefabExt;
        if (type == typeof(AnimationClip)) return ".anim";
        if (type == typeof(Shader)) return ".shader";
        if (type == typeof(Material)) return ".mat";
        if (type == typeof(Font)) return ".ttf";
        if (type == typeof(AssetLoader.Level)) return AssetLoader.SceneExt;
        if (type == typeof(TextAsset)) return ".bytes";
        if (typeof(PlayableAsset).IsAssignableFrom(type)) return ".playable";
        if (type == typeof(ShaderVariantCollection)) return ".shadervariants";
        if (typeof(DataAsset).IsAssignableFrom(type)) return ".asset";
        if (type == typeof(AvatarMask)) return ".mask";
        if (type == typeof(ComputeShader)) return ".compute";
        if (type == typeof(VideoClip)) return ".mp4";
        return type == typeof(RenderTexture) ? ".renderTexture" : null;
    }
}
