using System;
using System.Collections.Generic;
using System.Text.RegularExpressions;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Flags of the whole process, and which localised variant of the assets is in use.</summary>
public static partial class GlobalStatus
{
    public const string LocalizeVariant_Format = "Localized/{0}/{1}";
    public const string SFXNameVariantPrefix_Format = "[{0}^{1}]:";

    public static BehaviourCallType curBehaviourCallType;
    public static bool appQuited;
    public static bool appProfiling;
    /// <summary>Above 0 while object pools destroy or collect.</summary>
    public static int spawnPoolCollecting;
    public static bool isoTiledMapMode;
    /// <summary>The number of exceptions in callbacks that run every frame.</summary>
    public static int droppedExceptions;

    const int MostKnownFailures = 200;
    static readonly HashSet<string> s_knownFailures = [];

    static string s_curAssetVariant = "";
    static string s_curSFXNameVariant = "";
    static BetterEvent<string, string> s_onAssetVariantChanged;

    /// <summary>Listeners get the new and the old variant. They run before the prefix of the sound names changes.</summary>
    public static event Action<string, string> onAssetVariantChanged
    {
        add => s_onAssetVariantChanged += value;
        remove => s_onAssetVariantChanged -= value;
    }

    public static string curSFXNameVariant => s_curSFXNameVariant;
    public static bool isLocalizedEnv => s_curAssetVariant.Length > 0;

    public static string curAssetVariant
    {
        get => s_curAssetVariant;
        set
        {
            value ??= "";
            if (value == s_curAssetVariant) return;
            (string old, s_curAssetVariant) = (s_curAssetVariant, value);
            s_onAssetVariantChanged.Invoke(value, old);
            // A listener may have set another one.
            s_curSFXNameVariant = ParseSFXNamePrefixFromVariant(s_curAssetVariant);
        }
    }

    /// <summary>
    /// Counts the exception of a callback that runs every frame. Only the first of each place is logged: one a frame would bury the log.
    /// Main thread only.
    /// </summary>
    public static void Drop(Exception exception)
    {
        droppedExceptions++;
        if (s_knownFailures.Count == MostKnownFailures) s_knownFailures.Clear();
        if (s_knownFailures.Add($"{exception.GetType()}{exception.StackTrace}")) ULogFile.Shared.instance.LogException(exception);
    }

    public static BehaviourCallTypeGuard EnterBehaviourCallScope(BehaviourCallType type) => new(type);

    public static string ParseSFXNamePrefixFromVariant(string? variant)
    {
        if (string.IsNullOrEmpty(variant)) return "";
        Match match = VariantParser().Match(variant);
        return match.Success ? string.Format(SFXNameVariantPrefix_Format, match.Groups[1].Value, match.Groups[2].Value) : "";
    }

    [GeneratedRegex(@"Localized/(\w+)/(\w+\S?\w+)")]
    private static partial Regex VariantParser();
}
