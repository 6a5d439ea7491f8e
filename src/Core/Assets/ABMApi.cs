using System;

namespace Morvek.Core;

/// <summary>The bundle manager, as the layers below it see it.</summary>
public static class ABMApi
{
    public delegate int FP_RefBundle(ulong guid, ulong[]? depIds, AssetBundleRef.Flags flags, byte[]? depFlags, string? cue);
    public delegate bool FP_UnrefBundle(ulong guid, ulong[]? depIds, AssetBundleRef.Flags flags, byte[]? depFlags, int checkhash, string? cue);

    /// <summary>Whether a bundle can be used now: 1, or 0 while it must be downloaded first.</summary>
    public static Func<string, int>? Func_GetAssetBundleUsablity;

    public static FP_RefBundle? API_RefBundle;
    public static FP_UnrefBundle? API_UnrefBundle;

    public static int RefBundle(ulong guid, ulong[]? depIds, AssetBundleRef.Flags flags, byte[]? depFlags, string? cue) =>
        API_RefBundle?.Invoke(guid, depIds, flags, depFlags, cue) ?? 0;

    public static bool UnrefBundle(ulong guid, ulong[]? depIds, AssetBundleRef.Flags flags, byte[]? depFlags, int checkhash, string? cue) =>
        API_UnrefBundle?.Invoke(guid, depIds, flags, depFlags, checkhash, cue) ?? false;
}
