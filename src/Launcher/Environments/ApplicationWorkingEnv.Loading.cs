/*
 * Fills a Data from the "envs" object of the global config. Load wraps _Load and logs what it
 * throws. _Load settles platform and region, lets ReadConfig fetch the JSON and FindBlock pick the
 * block that applies, turns the named environments in it into EnvInfo entries, and has
 * CheckCurrent correct the current name. Entries are added to the list without clearing it, so the
 * Data must come in fresh; after a false it may be half filled, and TryGetData drops it.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Assets.Plugins.Launcher;

public sealed partial class ApplicationWorkingEnv
{
    const string NoRegion = nameof(DistributionRegion.NotSet);

    public static bool Load(Data data, bool force, string? region, string? buildPlatform)
    {
        bool isLoaded = false;
        try
        {
            isLoaded = _Load(data, force, region, buildPlatform);
            // Starts the probe without waiting, so a later question may find its answer ready. An
            // exception here is logged too, but isLoaded keeps what _Load returned.
            IsInternalDevEnv(true);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        ULogFile.Shared.instance.Log("ApplicationWorkingEnv.Load -> {0}, region: '{1}', cdn: '{2}'", isLoaded, data.region, data.cdn);
        return isLoaded;
    }

    static bool _Load(Data data, bool force, string? region, string? buildPlatform)
    {
        if (string.IsNullOrEmpty(region) || region == NoRegion) region = EnumInt32<DistributionRegion>.ToString(Locale.curRegion);
        EnumInt32<BuildPlatformGroup>.TryParse(buildPlatform ?? "", out data.buildPlatform, StringComparison.Ordinal);
        // A platform that is still 0 after parsing gives way to the engine's own.
        if (data.buildPlatform == 0) data.buildPlatform = EngineUtils.buildPlatformGroup;
        // Stays so unless FindBlock finds a block under the region's own name.
        data.region = NoRegion;
        if (ReadConfig(data, force)?["envs"] is not { IsObject: true } envs) return false;
        JsonNode block = FindBlock(envs, data, region);
        data.cdn = block.Get("cdn", "");
        data.current = block.Get("current", DefaultEnv);
        UDebug.Ensure(data.current.Length > 0, memberName: nameof(_Load));
        foreach (EnvType type in Enum.GetValues<EnvType>())
        {
            // Keys are the type names in lower case, so EnvType.Prod is read from "prod". An entry
            // whose name is missing or not a text is passed over.
            if (block[type.ToString().ToLowerInvariant()] is { IsObject: true } env && env["name"] is { IsString: true }) data.envs.Add(ReadEnv(env, type));
        }
        if (data.envs.Count == 0) return false;
        CheckCurrent(data);
        return true;
    }

    static void CheckCurrent(Data data)
    {
        if (!IsAuto(data.current) && !data.envs.Exists(env => env.name == data.current))
        {
            ULogFile.Shared.instance.LogError(
                "Global.cfg has no environment '{0}': there are {1}. The game goes on as with '{2}'",
                data.current, string.Join(", ", data.envs.ConvertAll(static env => $"'{env.name}'")), DefaultEnv);
            data.current = DefaultEnv;
        }
        // Comes after the name was replaced, so a wrong name in a block without "prod" logs both
        // errors. Loading still succeeds.
        if (IsAuto(data.current) && !data.envs.Exists(static env => env.type == EnvType.Prod))
        {
            ULogFile.Shared.instance.LogError(
                "Global.cfg has no environment \"prod\": players' games will send no beacons and logs, and know no way to the store");
        }
    }

    /// <summary>Players' builds trust the installed file only; a developer's build takes a downloaded copy too.</summary>
    static JsonNode? ReadConfig(Data data, bool force)
    {
        // A forced load takes the path below in a debug build too.
        if (!force && isDebugBuild) return Config.Get(Config.Key_Global, out data.version, out _, out data.location);
        using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        bool builtin = true;
        string text = StreamingAssetsLoader.LoadText(Config.Key_Global + Config.Ext, ref builtin, out data.location, true, true);
        data.version = 1;
        return JsonNode.Parse(text);
    }

    /// <summary>By platform and region, by region alone, or for all regions.</summary>
    static JsonNode FindBlock(JsonNode envs, Data data, string region)
    {
        JsonNode section = envs[data.buildPlatform.ToString()] is { IsObject: true } ofPlatform ? ofPlatform : envs;
        // The platform's section is searched before envs, so its block for a region wins over the
        // general one. Without such a section both candidates are envs.
        foreach (JsonNode candidate in (ReadOnlySpan<JsonNode>)[section, envs])
        {
            if (candidate[region] is { IsObject: true } block && EnumInt32<DistributionRegion>.TryParse(region, out _, StringComparison.Ordinal))
            {
                data.region = region;
                return block;
            }
            // With no region to look for and no "NotSet" block, the first candidate itself holds
            // the environments.
            if (region == NoRegion) return candidate;
        }
        ULogFile.Shared.instance.LogError("There is no env for region: '{0}-{1}'", data.buildPlatform, region);
        // data.region is still "NotSet" here, which tells that the block is not the wanted
        // region's own.
        return envs[NoRegion] is { IsObject: true } forAll ? forAll : envs;
    }

    static Data.EnvInfo ReadEnv(JsonNode env, EnvType type) => new()
    {
        name = env.Get("name", ""),
        type = type,
        loginServerURL = env.Get("loginServerURL", ""),
        apiServerURL = env.Get("apiServerURL", ""),
        logUploadURL = env.Get("logUploadURL", ""),
        webURL = env.Get("webURL", ""),
        appStoreURL = env.Get("appStoreURL", ""),
        remoteVersioningURL = env.Get("remoteVersioningURL", ""),
    };
}
