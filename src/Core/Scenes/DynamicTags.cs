/*
 * Keeps a table of built-in tags and gives a free one to a user's tag name on request.
 * RegisterCustomBuiltinTags must fill the table before RemapUserTag can succeed. s_usedTags holds
 * positions in s_builtInTags, so entries are only appended or replaced in place, and Clear empties
 * both together.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Hands the tags that the project keeps free to names of the game, one each.</summary>
public static class DynamicTags
{
    const string DefaultPrefix = "TAG_CUSTOM";

    static readonly List<BuiltinTag> s_builtInTags = [];
    static readonly Dictionary<string, int> s_usedTags = [];

    public static void Clear()
    {
        s_builtInTags.Clear();
        s_usedTags.Clear();
    }

    /// <inheritdoc cref="DynamicLayers.RegisterCustomBuiltinLayers"/>
    public static int RegisterCustomBuiltinTags(Type? valueEnum, Type? nameType, string? prefix)
    {
        if (valueEnum is not { IsEnum: true } || nameType is not { IsClass: true }) return 0;
        if (prefix == "") prefix = DefaultPrefix;
        int before = s_builtInTags.Count;
        // Take counts before the prefix is checked: with three enum values just the first three
        // constants are looked at, and those with another prefix still use up a place.
        foreach (string name in nameType.GetAllPublicConstantValues<string>().Take(Enum.GetValues(valueEnum).Length))
        {
            // A null prefix lets all names pass.
            if (prefix != null && !name.StartsWith(prefix, StringComparison.Ordinal)) continue;
            if (!s_builtInTags.Exists(known => known.name == name)) s_builtInTags.Add(new BuiltinTag(name, ""));
        }
        return s_builtInTags.Count - before;
    }

    /// <summary>False when the name has a tag already, or when none is free.</summary>
    public static bool RemapUserTag(string? userTagName)
    {
        if (string.IsNullOrEmpty(userTagName) || s_usedTags.ContainsKey(userTagName)) return false;
        // The first free tag in order of registration wins.
        int index = s_builtInTags.FindIndex(tag => tag.map2User.Length == 0);
        if (index < 0) return false;
        s_builtInTags[index] = s_builtInTags[index] with { map2User = userTagName };
        s_usedTags.Add(userTagName, index);
        return true;
    }

    public static void Dump() =>
        DynamicNames.Dump(nameof(DynamicTags), s_builtInTags.Select(tag => tag.name), s_usedTags.Select(used => (used.Key, used.Value)));

    readonly record struct BuiltinTag(string name, string map2User);
}
