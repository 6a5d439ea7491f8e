/*
 * Converts asset paths between their plain and their localised form, and lists the folders that
 * can occur. The current tag index decides which tag folder is meant; it is shared static state
 * that the path formats, tests and conversions read, so the same call gives another result inside
 * a CVTagScope. ToLocalizedPath first removes an existing tag, region and language and then swaps
 * the root folder for its localised counterpart. DeLocalizedLanguageTags goes the other way by
 * finding the tag folder and parsing the two folders behind it.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Localization;

/// <summary>
/// Assets of a region and language lie in parallel folders: "Assets/Resources/x" becomes "Assets/Resources/Localized/China/zh/x".
/// Voice-over assets have a tag of their own; a scope switches to it.
/// </summary>
public static class LocalizedAssetPathHelper
{
    /// <summary>
    /// Sizes the caches below, so it must equal the length of Localized_AssetPathTags.
    /// </summary>
    public const int TagCount = 2;
    public const string Localized_AssetPathTag_Default = "Localized";
    public const string Localized_AssetPathTag_CV = "CVLocalized";
    public const string ResourcesRoot = "Assets/Resources/";

    public static readonly string[] Localized_AssetPathTags = [Localized_AssetPathTag_Default, Localized_AssetPathTag_CV];

    /// <summary>
    /// One slot for each tag, null until ForTag first fills it. The four arrays that follow work
    /// alike.
    /// </summary>
    static readonly string?[] s_localizedAssetsPathGroup = new string?[TagCount];
    static readonly string?[] s_localizedStreamingAssetsPathGroup = new string?[TagCount];
    static readonly string?[] s_localizedResourcesPathGroup = new string?[TagCount];
    static readonly string?[] s_localizedDefaultResourcesPathGroup = new string?[TagCount];
    static readonly string?[] s_formatLocalizedAssetPathVariantGroup = new string?[TagCount];
    /// <summary>
    /// The scopes get at the tag index through this delegate and the next.
    /// </summary>
    static readonly Func<int> s_curTagIndexGetter = () => s_curTagIndex;
    static readonly Action<int> s_curTagIndexSetter = index => s_curTagIndex = index;
    /// <summary>
    /// An index into Localized_AssetPathTags and the caches. It starts at 0, the ordinary tag.
    /// </summary>
    static int s_curTagIndex;

    /// <summary>The default text fonts and their localised copies.</summary>
    public static class Font
    {
        public const string DefaultFontPath = "Assets/Resources/UI/Font/TextFonts";
        public const string DefaultFontName = "DefaultSDF.otf";
        public const string DefaultTMPFontName = "DefaultSDF.asset";
        public const string Format_Localized_DefaultTMPPath = "Assets/Resources/{0}/UI/Font/{1}";
        public const string Format_DefaultTMPFontPath = "Assets/Resources/UI/Font/{0}";
        public const string Format_Localized_DefaultFontPath = "Assets/Resources/{0}/UI/Font/TextFonts/{1}";
    }

    public static string Localized_AssetPathTag => Localized_AssetPathTags[s_curTagIndex];

    // Format strings with placeholders for region and language.
    public static string Localized_AssetsPath => ForTag(s_localizedAssetsPathGroup, "Assets/{0}/{{0}}/");
    public static string Localized_StreamingAssetsPath => ForTag(s_localizedStreamingAssetsPathGroup, "Assets/StreamingAssets/{0}/{{0}}/");
    public static string Localized_ResourcesPath => ForTag(s_localizedResourcesPathGroup, "Assets/Resources/{0}/{{0}}/");
    public static string Localized_DefaultResourcesPath => ForTag(s_localizedDefaultResourcesPathGroup, "Assets/Resources/Default/{0}/{{0}}/");
    /// <summary>
    /// Takes region and language as two arguments, while the four formats above take them joined as
    /// one, such as China/zh.
    /// </summary>
    public static string Format_LocalizedAssetPathVariant => ForTag(s_formatLocalizedAssetPathVariantGroup, "{0}/{{0}}/{{1}}");

    /// <summary>
    /// Lets code that runs inside a CVTagScope go back to the ordinary tag for a while.
    /// </summary>
    public static Utils.ScopedRevert<int> DefaultTagScope() => new(0, s_curTagIndexGetter, s_curTagIndexSetter);
    public static Utils.ScopedRevert<int> CVTagScope() => new(1, s_curTagIndexGetter, s_curTagIndexSetter);

    /// <summary>
    /// The search starts at index 1, so a tag at the very beginning of the path does not count.
    /// Region and language are not looked at. The check for empty comes first because index 1 lies
    /// outside an empty text.
    /// </summary>
    public static bool IsLocalizedPath(string? assetPath) =>
        !string.IsNullOrEmpty(assetPath) && FindTag(assetPath, Localized_AssetPathTag, 1) > 0;

    /// <summary>
    /// Region and language are looked for anywhere in the path, as plain pieces of text: zh is
    /// found in zh_TW too.
    /// </summary>
    public static bool IsLocalizedLanguagePath(string? assetPath, DistributionRegion region, Language lan) =>
        !string.IsNullOrEmpty(assetPath)
        && FindTag(assetPath, Localized_AssetPathTag, 0) >= 0
        && assetPath.Contains(EnumInt32<DistributionRegion>.ToString(region), StringComparison.Ordinal)
        && assetPath.Contains(EnumInt32<Language>.ToString(lan), StringComparison.Ordinal);

    public static string ToLocalizedPath(string assetPath, DistributionRegion region, Language language)
    {
        // Removed first, so that a path already localised moves to the new region and language
        // instead of nesting a second tag. Only the current tag is recognised.
        if (IsLocalizedPath(assetPath)) assetPath = DeLocalizedLanguageTags(assetPath, out _, out _);
        if (region == DistributionRegion.NotSet || language == Language.NotSet) return assetPath;
        string variant = $"{EnumInt32<DistributionRegion>.ToString(region)}/{EnumInt32<Language>.ToString(language)}";
        // The roots go from the narrowest to the widest, because each path under the others also
        // starts with Assets/. Tried earlier, that one would put the tag in the wrong place. A
        // path under none of them is returned as it is.
        return Move(assetPath, "Assets/Resources/Default/", Localized_DefaultResourcesPath, variant)
            ?? Move(assetPath, ResourcesRoot, Localized_ResourcesPath, variant)
            ?? Move(assetPath, "Assets/StreamingAssets/", Localized_StreamingAssetsPath, variant)
            ?? Move(assetPath, "Assets/", Localized_AssetsPath, variant)
            ?? assetPath;
    }

    /// <summary>The path without its tag, region and language; unchanged when it names none.</summary>
    public static string DeLocalizedLanguageTags(string assetPath, out DistributionRegion region, out Language language)
    {
        (region, language) = (DistributionRegion.NotSet, Language.NotSet);
        // The slash makes the folder's name end with the tag, and it is removed along with it.
        string tag = Localized_AssetPathTag + "/";
        int from = -1, length = 0;
        for (int at = FindTag(assetPath, tag, 0); at >= 0; at = FindTag(assetPath, tag, at + 1))
        {
            if (!ReadFolders(assetPath.AsSpan(at + tag.Length), out var foundRegion, out var foundLanguage, out int folders)) continue;
            // Of several tags, the one with the lowest region and language is removed.
            if (from >= 0 && (region, language).CompareTo((foundRegion, foundLanguage)) <= 0) continue;
            (region, language, from, length) = (foundRegion, foundLanguage, at, tag.Length + folders);
        }
        // In Assets/Resources/Localized/China/zh/x the tag is found at 17, and its 10 characters
        // and the 9 of China/zh/ are removed, which leaves Assets/Resources/x.
        return from < 0 ? assetPath : assetPath.Remove(from, length);
    }

    /// <summary>
    /// The regions come from the enum and the languages from the settings, where regions still
    /// missing are added on the way. The variants carry the tag that is current during the call.
    /// </summary>
    public static List<string> GetAllLocalizedAssetPathVariants()
    {
        var variants = new List<string>();
        foreach (DistributionRegion region in Enum.GetValues<DistributionRegion>())
        {
            if (region == DistributionRegion.NotSet) continue;
            foreach (Language language in Localization.ReadRegionLanguages(region))
            {
                if (language != Language.NotSet)
                    variants.Add($"{Localized_AssetPathTag}/{EnumInt32<DistributionRegion>.ToString(region)}/{EnumInt32<Language>.ToString(language)}");
            }
        }
        return variants;
    }

    /// <summary>The index at which a folder of that name begins, or -1. One tag ends with the other's text, so the whole name is compared.</summary>
    static int FindTag(string path, string tag, int from)
    {
        // In Assets/CVLocalized/ the text Localized is found at 9, behind a V, so the loop
        // searches on. A match at 0 needs no slash before it.
        int at = path.IndexOf(tag, from, StringComparison.Ordinal);
        while (at > 0 && path[at - 1] != '/') at = path.IndexOf(tag, at + 1, StringComparison.Ordinal);
        return at;
    }

    /// <summary>
    /// Fills in the tag once and caches the result. The doubled braces survive as placeholders:
    /// Assets/Resources/{0}/{{0}}/ becomes Assets/Resources/Localized/{0}/, ready for the variant.
    /// </summary>
    static string ForTag(string?[] group, string template) => group[s_curTagIndex] ??= string.Format(template, Localized_AssetPathTag);

    /// <summary>
    /// Null means that the path is not under this root, which lets the caller chain the attempts
    /// with ??.
    /// </summary>
    static string? Move(string path, string root, string localizedRoot, string variant) =>
        path.StartsWith(root, StringComparison.Ordinal) ? string.Concat(string.Format(localizedRoot, variant), path.AsSpan(root.Length)) : null;

    /// <summary>
    /// Expects region/language/ at the start, both slashes included. For China/zh/x, first is 5 and
    /// second is 2, so the length is 9; China/zh without a second slash fails. After a failure the
    /// out values may be partly set and must be ignored.
    /// </summary>
    static bool ReadFolders(ReadOnlySpan<char> path, out DistributionRegion region, out Language language, out int length)
    {
        (region, language, length) = (default, default, 0);
        int first = path.IndexOf('/');
        int second = first < 0 ? -1 : path[(first + 1)..].IndexOf('/');
        if (second < 0) return false;
        length = first + second + 2;
        return EnumInt32<DistributionRegion>.TryParse(path[..first].ToString(), out region, StringComparison.Ordinal)
            && EnumInt32<Language>.TryParse(path.Slice(first + 1, second).ToString(), out language, StringComparison.Ordinal);
    }
}
