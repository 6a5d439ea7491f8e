/*
 * Names an asset by its project path, and derives from that path the loader that serves it and the
 * path this loader is given. CreateFromFullPath reads region and language from the folders, then
 * UpdateInternalProps fills in the rest; StaticAssetReferencePath calls the latter too, for values
 * that lack a loader and a path. The root folder is judged first, through SetResource or
 * SetProjectAsset, and the rules for scenes, sounds and atlas textures then overwrite that result.
 * Sounds also depend on UniSoundSystem, because their path is the name of the effect that plays
 * the clip.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Text;
using System.Text.RegularExpressions;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.Modules.AudioSystem;
using UniSound;
using Language = Morvek.Localization.Language;

namespace ZUVovadar;

/// <summary>Where an asset lives.</summary>
public enum AssetPathType { Project = 0, Resources = 1, ResourcesPrefab = 2, StreamingAssets = 3 }

/// <summary>Which loader serves an asset.</summary>
public enum LoaderType { Default = 0, Prefab = 1, VFX = 2, SFX = 3, UI = 4, UIAsset = 5, AtlasSprite = 6, Scene = 7, WwiseEvent = 8 }

/// <summary>How scenes and data name an asset: its path in the project, and what its loader must know.</summary>
public partial record struct AssetReferencePath : IComparable<AssetReferencePath>
{
    const string ScenesRoot = "Assets/Scenes/output/", StreamingRoot = "Assets/StreamingAssets/", WwiseEventsRoot = "Assets/Wwise/ScriptableObjects/Event/";

    /// <summary>Full name of the type that is expected.</summary>
    public string? assetType;
    public AssetPathType pathType;
    public LoaderType loaderType;
    public DistributionRegion region;
    public Language language;
    /// <summary>
    /// Source of the derived fields: UpdateInternalProps reads it, with the folders of languages
    /// taken out, and leaves it as it is.
    /// </summary>
    public string? fullPath;
    public string? guid;
    /// <summary>The path in the form that the loader expects.</summary>
    public string? path;
    public bool isDefaultResource;
    /// <summary>
    /// Overwritten with the clip's name for a sound and with the event's name for a known Wwise
    /// event; otherwise it stays as the caller gave it.
    /// </summary>
    public string? subAssetName;
    public string? customLoaderArgs;

    static readonly Dictionary<string, Type> s_cacheType = [];

    /// <summary>The bits of large region numbers overlap those of the language. Stored orders depend on this.</summary>
    readonly uint PackedKey => (uint)pathType | (uint)loaderType << 8 | (uint)region << 16 | (uint)language << 24 | (isDefaultResource ? 1u << 31 : 0);

    /// <summary>
    /// Enums outweigh texts, and within the key the loader outweighs the place: with all else
    /// equal, Prefab in Project adds 256 and Default in StreamingAssets adds 3, so the second sorts
    /// first. A result of 0 is weaker than ==, since null and an empty string compare as equal here
    /// but differ for the record.
    /// </summary>
    public readonly int CompareTo(AssetReferencePath other)
    {
        int order = PackedKey.CompareTo(other.PackedKey);
        if (order == 0) order = Compare(fullPath, other.fullPath);
        if (order == 0) order = Compare(path, other.path);
        if (order == 0) order = Compare(subAssetName, other.subAssetName);
        if (order == 0) order = Compare(assetType, other.assetType);
        if (order == 0) order = Compare(guid, other.guid);
        return order != 0 ? order : Compare(customLoaderArgs, other.customLoaderArgs);
    }

    static int Compare(string? a, string? b) => string.Compare(a ?? "", b ?? "", StringComparison.CurrentCulture);

    /// <summary>A line for each field that is set.</summary>
    public override readonly string ToString()
    {
        StringBuilder? text = StringBuilderPool.Alloc();
        try
        {
            Append(text, nameof(fullPath), fullPath);
            Append(text, nameof(path), path);
            Append(text, nameof(subAssetName), subAssetName);
            Append(text, nameof(assetType), assetType);
            if (pathType != AssetPathType.Project) Append(text, nameof(pathType), pathType.ToString());
            if (loaderType != LoaderType.Default) Append(text, nameof(loaderType), loaderType.ToString());
            if (region != DistributionRegion.NotSet) Append(text, nameof(region), region.ToString());
            if (language != Language.NotSet) Append(text, nameof(language), language.ToString());
            Append(text, nameof(guid), guid);
            if (isDefaultResource) Append(text, nameof(isDefaultResource), "True");
            Append(text, "extraLoaderArgs", customLoaderArgs);
            // The string is complete before the finally block gives the builder back to the pool.
            return text.ToString();
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

    static void Append(StringBuilder text, string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) text.Append(name).Append(" = ").Append(value).AppendLine();
    }

    // Works out from an asset's path which loader serves it, and what that one must be told.

    /// <param name="assetPath">In the project, folders of languages included.</param>
    public static AssetReferencePath CreateFromFullPath(string assetPath, Type? objectType = null, string? subAssetName = null)
    {
        AssetReferencePath made = new() { fullPath = assetPath, path = "", assetType = objectType?.FullName ?? "", subAssetName = subAssetName ?? "" };
        Delocalize(assetPath, out DistributionRegion region, out Language language);
        // Both must be found; a path that yields only one of them leaves both fields at their
        // defaults.
        if (region != DistributionRegion.NotSet && language != Language.NotSet) (made.region, made.language) = (region, language);
        UpdateInternalProps(ref made);
        return made;
    }

    /// <summary>
    /// Safe to repeat on a filled value, since loader, path and default flag are reset before they
    /// are derived again. Region, language, asset type and guid are not touched, so a caller that
    /// changes fullPath has to set those itself.
    /// </summary>
    public static void UpdateInternalProps(ref AssetReferencePath props)
    {
        string plain = string.IsNullOrEmpty(props.fullPath) ? "" : Delocalize(props.fullPath, out _, out _);
        // Without a usable path the value keeps all it had, even an earlier loader and path.
        if (plain.Length == 0) return;
        (props.isDefaultResource, props.path, props.loaderType) = (false, "", LoaderType.Default);
        AssetType type = AssetPaths.ClassifyAsset(plain);
        // The first root that matches decides; under none of them, pathType keeps its former
        // value.
        if (plain.StartsWith(AssetPaths.ResourcesRoot, StringComparison.Ordinal)) props.SetResource(plain);
        else if (plain.StartsWith(StreamingRoot, StringComparison.Ordinal)) props.pathType = AssetPathType.StreamingAssets;
        else if (plain.StartsWith(AssetPaths.AssetsRoot, StringComparison.Ordinal)) props.SetProjectAsset(plain);
        // These rules come last because they replace the loader and path set above. A level at
        // Town/Inn below ScenesRoot gets the path "Inn", so its folders are lost; a level
        // elsewhere keeps the result of its root.
        if (type == AssetType.Level && plain.StartsWith(ScenesRoot, StringComparison.Ordinal))
            (props.loaderType, props.path) = (LoaderType.Scene, Path.GetFileNameWithoutExtension(plain));
        else if (type == AssetType.AudioClip && SoundFolder().IsMatch(plain)) props.SetSound(Path.ChangeExtension(plain, null));
        else if (type == AssetType.Texture && props.pathType == AssetPathType.Project && AtlasFolder().Match(plain) is { Success: true } atlas)
            (props.loaderType, props.path) = (LoaderType.AtlasSprite, "@" + atlas.Groups[5].Value);
    }

    /// <summary>Null for a name that nothing bears; it is looked up again the next time.</summary>
    public static Type? GetAssetType(string? typeName)
    {
        if (string.IsNullOrEmpty(typeName)) return null;
        if (s_cacheType.TryGetValue(typeName, out Type? known)) return known;
        Type? found = Utils.FindType(typeName);
        if (found != null) s_cacheType[typeName] = found;
        return found;
    }

    /// <summary>The sound effect that plays a clip; without one, false and the clip's own name.</summary>
    /// <param name="clipName">Or its path without extension, which tells it from others of the same name.</param>
    public static (bool, string) GetSFXHandleName(string clipName)
    {
        string name = Path.GetFileName(clipName);
        if (!UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) return (false, name);
        // An effect named like the clip is tried first, which saves the walk through the list. Its
        // samples are checked all the same, as it may play another clip; an unknown effect has no
        // samples and fails.
        if (Plays(sounds!.GetSFXInfo(sounds.GetSFXID(name)), clipName)) return (true, name);
        foreach (UniSoundFX? sound in sounds.GetSFXList() ?? [])
        {
            // Names match from the end, at whole folders: the sample "Voice/hello.wav" fits the
            // clip "Sound/Voice/hello", but "hello" does not fit "othello". The first effect in
            // the list that fits wins.
            if (Plays(sound, clipName)) return (true, sound!.sfxName);
        }
        return (false, name);
    }

    /// <summary>The clip and the sample may each be named with more or fewer of their folders.</summary>
    static bool Plays(UniSoundFX? sound, string clip) => Array.Exists(sound?.samples ?? [], sample =>
        Path.ChangeExtension(sample.file, null) is { Length: > 0 } file
        && (file.Length > clip.Length ? $"/{file}".EndsWith("/" + clip, StringComparison.Ordinal) : $"/{clip}".EndsWith("/" + file, StringComparison.Ordinal)));

    /// <summary>
    /// Expects a path under ResourcesRoot, already without folders of languages, because the root
    /// is cut off by its length.
    /// </summary>
    void SetResource(string plain)
    {
        isDefaultResource = plain.StartsWith(AssetPaths.DefaultResourcesRoot, StringComparison.Ordinal);
        string relative = plain[AssetPaths.ResourcesRoot.Length..];
        // Other resources leave here with the empty path from the reset; only a sound gets one
        // afterwards.
        if (!plain.EndsWith(AssetLoader.PrefabExt, StringComparison.OrdinalIgnoreCase))
        {
            pathType = AssetPathType.Resources;
            if (relative.StartsWith("UI/Texture/", StringComparison.Ordinal) || relative.StartsWith("Default/UI/Texture/", StringComparison.Ordinal))
                loaderType = LoaderType.UIAsset;
            return;
        }
        pathType = AssetPathType.ResourcesPrefab;
        // Only the first folder counts, and its case matters. A template directly in the root has
        // no slash, so the span is empty and the loader stays Default.
        loaderType = relative.AsSpan(0, relative.IndexOf('/') + 1) switch
        {
            "Prefab/" => LoaderType.Prefab,
            "UI/" => LoaderType.UI,
            "VFX/" or "LOD_VFX/" => LoaderType.VFX,
            _ => LoaderType.Default,
        };
        // Effects are loaded by a path without their folder, other templates by one with the folders of their language.
        string loaded = loaderType == LoaderType.VFX ? relative[(relative.IndexOf('/') + 1)..] : fullPath!;
        // The extension is cut by length, since the test above accepts it in any case. For an
        // effect at VFX/Fire/Spark, "Fire/Spark" is handed on.
        AssetPaths.RelateToResourcesPath(loaded.AsSpan(0, loaded.Length - AssetLoader.PrefabExt.Length), out ReadOnlySpan<char> known);
        path = known.ToString();
    }

    void SetProjectAsset(string plain)
    {
        // Set even though it is the default, because a reused value may hold another place, and
        // the atlas rule asks for Project.
        pathType = AssetPathType.Project;
        if (!plain.StartsWith(WwiseEventsRoot, StringComparison.Ordinal)) return;
        (loaderType, path) = (LoaderType.WwiseEvent, $"{{{Path.GetFileNameWithoutExtension(plain)}}}");
        // The file's name in braces is the key, so a file named 12AB is looked up as "{12AB}". An
        // unknown one keeps its former subAssetName.
        if (SoundBanksInfo.sharedInstance.TryGetEventNameByGUID(path, out string known)) subAssetName = known;
    }

    /// <summary>
    /// Takes the whole path without extension, so that clips of the same name in different folders
    /// can be told apart.
    /// </summary>
    void SetSound(string clip)
    {
        string clipName = Path.GetFileName(clip);
        (bool isKnown, path) = GetSFXHandleName(clip);
        // Not fatal: path then holds the clip's own name. This is also logged while UniSoundSystem
        // is not initialized, as no effect can be found then.
        if (!isKnown) ULogFile.Shared.instance.LogError("SFXHandle does not exists for AudioClip: {0}", clipName);
        (subAssetName, loaderType) = (clipName, LoaderType.SFX);
    }

    static string Delocalize(string path, out DistributionRegion region, out Language language) =>
        LocalizedAssetPathHelper.DeLocalizedLanguageTags(path, out region, out language);

    /// <summary>
    /// Needs a folder between Sound and the clip; a clip directly in Sound stays an ordinary
    /// resource.
    /// </summary>
    [GeneratedRegex(@"Assets/Resources/(Default/)?(Localized/(\w+/\w+/))?Sound/(\w+)/")]
    private static partial Regex SoundFolder();
    [GeneratedRegex(@"Assets/(Localized/(\w+/\w+/))?RawAssets/((\w+)/)?AtlasSprites/(\w+)/")]
    private static partial Regex AtlasFolder();
}
