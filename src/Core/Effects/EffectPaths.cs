using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>Finds the form of an effect for the quality level, first among those of the asset variant.</summary>
static class EffectPaths
{
    public const string Root = "VFX", LODRoot = "LOD_VFX";

    /// <summary>Paths that were found once; each has one string.</summary>
    static readonly HashSet<string> s_vfxPathCache = new(NTStringComparer.sharedInstance);

    static readonly Dictionary<string, string> s_plain = [];

    public static string Fix(string effect, out VFXAssetLOD lod)
    {
        VFXQualityLevel quality = VFXManager.valid ? VFXManager.sharedInstance!.qualityLevel : VFXQualityLevel.Notset;
        lod = new VFXAssetLOD(quality, VFXQualityLevel.Notset);
        string variant = GlobalStatus.curAssetVariant;
        string? found = variant.Length > 0 ? FindLean(variant, effect, ref lod) ?? Find(variant, Root, effect, "") : null;
        return found ?? FindLean("", effect, ref lod) ?? Plain(effect);
    }

    static string? FindLean(string variant, string effect, ref VFXAssetLOD lod)
    {
        if (!VFXManager.valid) return null;
        // An asset variant can consist of reduced forms only, so these are also tried without a chosen level.
        VFXQualityLevel first = lod.global == VFXQualityLevel.Notset && variant.Length > 0 ? VFXQualityLevel.Low : lod.global;
        for (VFXQualityLevel level = first; level is > VFXQualityLevel.Notset and < VFXQualityLevel.High; level++)
        {
            if (Find(variant, LODRoot, effect, level == VFXQualityLevel.Low ? "__lv1__" : "__lv2__") is not { } found) continue;
            lod = lod with { local = level };
            return found;
        }
        return null;
    }

    static string? Find(string variant, string root, string effect, string suffix)
    {
        var path = new TextBuilder();
        try
        {
            if (variant.Length > 0)
            {
                path.Append(variant);
                path.Append('/');
            }
            path.Append(root);
            path.Append('/');
            path.Append(effect);
            path.Append(suffix);
            if (s_vfxPathCache.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(path.Text, out string? known)) return known;
            bool withVariant = true;
            if (!AssetLoader.ExistsWithVariant(path.Text, typeof(GameObject), ref withVariant)) return null;
            string found = path.ToString();
            s_vfxPathCache.Add(found);
            return found;
        }
        finally
        {
            path.Dispose();
        }
    }

    /// <summary>The plain path is used without a test: built-in effects can't be asked for.</summary>
    static string Plain(string effect)
    {
        if (s_plain.TryGetValue(effect, out string? path)) return path;
        return s_plain[effect] = $"{Root}/{effect}";
    }
}

/// <summary>The quality level when a path was looked for, and that of the reduced form that was found.</summary>
public readonly record struct VFXAssetLOD(VFXQualityLevel global, VFXQualityLevel local);
