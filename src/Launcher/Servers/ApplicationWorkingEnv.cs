/*
 * Reads Global.cfg into a Data, keeps it, and picks the environment whose servers the client uses.
 * TryGetData loads through Load and Read, FindBlock narrows the JSON to platform and region, and
 * Select takes the named environment or one that suits the build. That choice can also depend on a
 * network probe, which Load starts and whose state is kept in s_internalDevEnv for the whole run.
 * ExportAPIs assigns the main queries to the API_ delegates, so it has to run before anyone calls
 * through those. Further methods build download addresses and read or save a package's overrides
 * in the built-in settings.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Net;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Assets.Plugins.Launcher;

/// <summary>
/// Which servers the client talks to. "Global.cfg" has a set of addresses for developers and one for players, by platform and region;
/// the current one is named there, or chosen by the kind of build.
/// </summary>
public sealed partial class ApplicationWorkingEnv : ApplicationWorkingEnvAPI
{
    public const string DefaultEnv = "Auto";
    public const string KeyPrefix_PackageGroup = "PackageGroup";
    public const string KeyPrefix_AssetCDNGroup = "AssetCDNGroup";

    const string NoRegion = nameof(DistributionRegion.NotSet);

    // Whether the device is in the developers' network.
    const int NotProbed = -2, Probing = -1, Outside = 0, Inside = 1;
    const float ProbeTimeout = 2;

    // In its built-in settings a package can name another product, platform, region and group than those of its build.
    const string GeneralSettings = "general_settings";
    const string ProductCodeField = "overridedProductCode", PlatformField = "overridedPlatform", RegionField = "overridedRegion", GroupField = "overridedGroup";

    static Data? s_data;
    /// <summary>Whether the settings were read, if only in vain: some ask in every frame.</summary>
    static bool s_isRead;

    /// <summary>
    /// Both unsettled states are below Outside, so the "greater than Outside" test in
    /// IsInternalDevEnv reads them as no.
    /// </summary>
    static int s_internalDevEnv = NotProbed;
    /// <summary>
    /// Set by the first Confirm and not taken back, even by Reset. OnAnswer uses it to drop late
    /// replies.
    /// </summary>
    static bool s_internalDevEnvIsConfirmed;

    public static bool hasData => s_data != null;
    public static bool isEditor => false;

    public static bool debugEnabled
    {
        get => UDebug.enabled;
        set => UDebug.enabled = value;
    }

    public static bool isDebugBuild => EngineUtils.isDebugBuild;

    public static new void ExportAPIs()
    {
        API_TryGetData = TryGetData;
        API_TryGetCurrent = TryGetCurrent;
        API_IsDevEnv = IsDevEnv;
    }

    public static void Create()
    {
        // A read that failed before is tried again here, while data already loaded is kept.
        s_isRead = s_data != null;
        TryGetData(false);
    }

    /// <summary>
    /// Forgets the region and platform of the last load too, so the next read starts from the
    /// locale and the engine's platform. The result of the probe stays.
    /// </summary>
    public static void Reset() => (s_data, s_isRead) = (null, false);

    public static new Data? TryGetData(bool forceReload)
    {
        if (s_isRead && !forceReload) return s_data;
        // Set before loading, so a failure also counts as read, and only a forced reload, Create
        // or Reset leads to another attempt.
        s_isRead = true;
        var fresh = new Data();
        // Only a successful load replaces s_data, so a failed reload leaves the earlier settings
        // in use. The earlier region and platform are passed on, which keeps a reload in the same
        // block.
        if (Load(fresh, forceReload, s_data?.region, s_data?.buildPlatform.ToString())) s_data = fresh;
        return s_data;
    }

    public static new Data.EnvInfo? TryGetCurrent(bool forceReload) => TryGetCurrent(out _, forceReload);

    public static Data.EnvInfo? TryGetCurrent(out Data? data, bool forceReload)
    {
        data = TryGetData(forceReload);
        return data == null ? null : Select(data);
    }

    /// <summary>The environment with the current name, or for "Auto" the one for this kind of build.</summary>
    internal static Data.EnvInfo? Select(Data data)
    {
        foreach (Data.EnvInfo env in data.envs)
        {
            if (env.name == data.current) return env;
        }
        // CheckCurrent replaces unknown names at load, so this null is for a Data whose current
        // was set in some other way.
        if (!IsAuto(data.current)) return null;
        int index = AutoSelect(data.envs);
        return index < 0 ? null : data.envs[index];
    }

    static bool IsAuto(string name) => name.Equals(DefaultEnv, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Without an environment the pattern also holds, so a debug build that has no settings counts
    /// as a developer's. In a release build with debugging off, the third test can block for the
    /// probe.
    /// </summary>
    public static new bool IsDevEnv() => (isDebugBuild || debugEnabled || IsInternalDevEnv()) && TryGetCurrent(false) is not { type: EnvType.Prod };

    static int AutoSelect(List<Data.EnvInfo> envs)
    {
        // Debug builds try Internal, if the probe says yes, then Dev, then Prod. Inside the
        // network with only Dev and Prod configured, Dev is taken; outside it with only Internal
        // and Prod, Prod is. Other builds look at Prod alone. The result is -1 when nothing fits.
        if (debugEnabled || isDebugBuild)
        {
            int index = IsInternalDevEnv() ? envs.FindIndex(static env => env.type == EnvType.Internal) : -1;
            if (index < 0) index = envs.FindIndex(static env => env.type == EnvType.Dev);
            if (index >= 0) return index;
        }
        return envs.FindIndex(static env => env.type == EnvType.Prod);
    }

    public static string MakeAssetsRootURL(
        string? cdnRoot, string? platform, string? region, string? languagesTag, string? appVersion, string? productCode, string? group) =>
        StringUtils.CombinePath(StringUtils.CombinePath(cdnRoot, productCode, platform, region, group), languagesTag, appVersion, "remote/");

    /// <summary>
    /// Has the same leading segments, from CDN root to group, as MakeAssetsRootURL, so the version
    /// file lies above the folders for languages and versions. Change the two together.
    /// </summary>
    public static string MakeRemoteVersionURL(string? cdnRoot, string? platform, string? region, string? productCode, string? group) =>
        StringUtils.CombinePath(StringUtils.CombinePath(cdnRoot, productCode, platform, region, group), AssetsVersionManifest.RemoteVersioningFileName);

    /// <summary>Builds that run from local data would answer their own root here.</summary>
    public static bool OverrideCDNForLocalWebGLDataPath(ref string cdn) => false;

    public static bool Load(Data data, bool force, string? region, string? buildPlatform)
    {
        bool isLoaded = false;
        try
        {
            isLoaded = Read(data, force, region, buildPlatform);
            // Starts the probe without waiting, so the answer may be there when IsDevEnv asks.
            // This also happens when Read returned false, but not when it threw.
            IsInternalDevEnv(true);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        ULogFile.Shared.instance.Log("ApplicationWorkingEnv.Load -> {0}, region: '{1}', cdn: '{2}'", isLoaded, data.region, data.cdn);
        return isLoaded;
    }

    static bool Read(Data data, bool force, string? region, string? buildPlatform)
    {
        // A reload after falling back to the block for all regions arrives here with "NotSet", and
        // so asks the locale again.
        if (string.IsNullOrEmpty(region) || region == NoRegion) region = EnumInt32<DistributionRegion>.ToString(Locale.curRegion);
        EnumInt32<BuildPlatformGroup>.TryParse(buildPlatform ?? "", out data.buildPlatform, StringComparison.Ordinal);
        if (data.buildPlatform == 0) data.buildPlatform = EngineUtils.buildPlatformGroup;
        // Records where the settings were found, not what was asked for: FindRegion overwrites it
        // on a hit, and otherwise it stays "NotSet".
        data.region = NoRegion;
        if (ReadConfig(data, force)?["envs"] is not { IsObject: true } envs) return false;
        JsonNode block = FindBlock(envs, data, region);
        data.cdn = block.Get("cdn", "");
        data.current = block.Get("current", DefaultEnv);
        UDebug.Ensure(data.current.Length > 0, memberName: nameof(Read));
        // Environments are looked up by type, so the list follows the order of EnvType. An entry
        // whose "name" is no text is left out, whatever addresses it has.
        foreach (EnvType type in Enum.GetValues<EnvType>())
        {
            if (block[KeyOf(type)] is { IsObject: true } env && env["name"] is { IsString: true }) data.envs.Add(ReadEnv(env, type));
        }
        // A CDN alone is enough for a successful load. TryGetData then returns data while
        // TryGetCurrent returns null.
        if (data.envs.Count == 0 && data.cdn.Length == 0) return false;
        CheckCurrent(data);
        return true;
    }

    static void CheckCurrent(Data data)
    {
        if (!IsAuto(data.current) && !data.envs.Exists(env => env.name == data.current))
        {
            ULogFile.Shared.instance.LogError(
                "Global.cfg has no environment '{0}': there are {1}. The game goes on as with '{2}'",
                data.current, data.envs.Count == 0 ? "none" : string.Join(", ", data.envs.ConvertAll(static env => $"'{env.name}'")), DefaultEnv);
            data.current = DefaultEnv;
        }
        // Comes after the replacement above, so a wrong name that has just become "Auto" is
        // checked for a "prod" environment as well.
        if (IsAuto(data.current) && !data.envs.Exists(static env => env.type == EnvType.Prod))
        {
            ULogFile.Shared.instance.LogError(
                "Global.cfg has no environment \"prod\": players' games will send no beacons and logs, and know no way to the store");
        }
    }

    /// <summary>Players' builds trust the installed file only; a developer's build takes a downloaded copy too.</summary>
    static JsonNode? ReadConfig(Data data, bool force)
    {
        // A forced reload skips this branch even in a debug build and reads the built-in file.
        if (!force && isDebugBuild) return Config.Get(Config.Key_Global, out data.version, out _, out data.location);
        // The scope lasts until the method returns or throws, so it covers the loading of the text
        // below.
        using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        bool builtin = true;
        string text = StreamingAssetsLoader.LoadText(Config.Key_Global + Config.Ext, ref builtin, out data.location, true, true);
        // This path gets no version along with the text, so the number is fixed.
        data.version = 1;
        return JsonNode.Parse(text);
    }

    /// <summary>
    /// The settings for platform and region, else for the region alone, else for all regions. When these have no address, it is the player's region that is
    /// wrong: one of an earlier version of the game, or of an update. Then the region counts with which the game was installed.
    /// </summary>
    static JsonNode FindBlock(JsonNode envs, Data data, string region)
    {
        // Without a section for the platform the search starts at "envs" itself. For platform P
        // and region R the order is envs.P.R, envs.R, envs.NotSet and finally envs.
        JsonNode section = envs[data.buildPlatform.ToString()] is { IsObject: true } ofPlatform ? ofPlatform : envs;
        if (region == NoRegion) return section;
        if (FindRegion(region) is { } block) return block;
        JsonNode forAll = envs[NoRegion] is { IsObject: true } common ? common : envs;
        Locale.ReadInstalledLocaleInfo(out LocaleInfo installed);
        // One environment key of any type, or a CDN that is not empty, makes the common block
        // usable. The region of the installation is tried only when both are lacking.
        bool hasAddress = forAll.Get("cdn", "").Length > 0 || Enum.GetValues<EnvType>().Any(type => forAll[KeyOf(type)] != null);
        if (!hasAddress && FindRegion(installed.region.ToString()) is { } other)
        {
            // FindRegion has already put the installed region into data.region, which is why the
            // message can name it from there.
            ULogFile.Shared.instance.LogWarning(
                "There is no env for region: '{0}-{1}'. That of '{2}' is used, with which the game was installed", data.buildPlatform, region, data.region);
            return other;
        }
        ULogFile.Shared.instance.LogError("There is no env for region: '{0}-{1}'", data.buildPlatform, region);
        return forAll;

        JsonNode? FindRegion(string name)
        {
            // Only names of DistributionRegion are looked up, so another key on the same level,
            // such as a platform's, is not mistaken for a region.
            if (!EnumInt32<DistributionRegion>.TryParse(name, out _, StringComparison.Ordinal)) return null;
            JsonNode? found = section[name] is { IsObject: true } ofRegion ? ofRegion : envs[name] is { IsObject: true } ofAllPlatforms ? ofAllPlatforms : null;
            // A side effect the callers rely on: data.region changes only together with a block
            // that is really used.
            if (found != null) data.region = name;
            return found;
        }
    }

    /// <summary>
    /// The JSON keys are the enum names in lower case, so Prod is read from "prod". Renaming a
    /// member of EnvType changes the key.
    /// </summary>
    static string KeyOf(EnvType type) => type.ToString().ToLowerInvariant();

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

    public static bool internalDevEnvIsConfirmed => s_internalDevEnvIsConfirmed;

    /// <summary>
    /// Whether the developers' collector answers, which only their own network reaches. Asked once; a question that cannot wait
    /// blocks for at most two seconds.
    /// </summary>
    public static bool IsInternalDevEnv(bool? useEngineWebAsyncRequest = null)
    {
        bool isAsync = useEngineWebAsyncRequest ?? false;
        // A caller that can wait leaves a running probe alone and may get false until the reply is
        // in. One that cannot wait starts a second, blocking probe meanwhile. Once the state is
        // Outside or Inside, no further probe runs.
        if (s_internalDevEnv == NotProbed || (s_internalDevEnv == Probing && !isAsync)) Probe(isAsync);
        return s_internalDevEnv > Outside;
    }

    /// <summary>Ends the question with "no", whatever the caller says. True for the first caller.</summary>
    public static bool EnsureInternalDevEnv(bool isDevEnv)
    {
        // A result that a probe has already confirmed is kept. Otherwise Outside is settled here,
        // and OnAnswer then ignores the reply of a probe still under way.
        if (s_internalDevEnvIsConfirmed) return false;
        Confirm(Outside);
        return true;
    }

    static void Probe(bool isAsync)
    {
        string? url = null;
        // Must come before Post: if the callback ran during that call, setting Probing afterwards
        // would wipe out its result.
        if (isAsync) Set(Probing);
        var answer = new WebGamePost().Post(ref url, 0, false, ProbeTimeout, isAsync, null, isAsync ? OnAnswer : null);
        if (!isAsync) Confirm(Judge(answer));
    }

    static void OnAnswer(object? context, (HttpStatusCode, string) answer)
    {
        // A blocking probe may have settled the matter while this one was running. Its Inside is
        // then not undone by a late reply that failed.
        if (!s_internalDevEnvIsConfirmed || s_internalDevEnv == Probing) Confirm(Judge(answer));
    }

    /// <summary>
    /// Both the status and the text must match, so a 200 from some other page in between still
    /// counts as Outside.
    /// </summary>
    static int Judge((HttpStatusCode Code, string Text) answer) =>
        answer.Code == HttpStatusCode.OK && answer.Text.Equals(WebGamePost.ResultOK, StringComparison.OrdinalIgnoreCase) ? Inside : Outside;

    static void Confirm(int state)
    {
        Set(state);
        s_internalDevEnvIsConfirmed = true;
    }

    static void Set(int state)
    {
        if (state != s_internalDevEnv) ULogFile.Shared.instance.Log("InternalDevEnv: {0} -> {1}", s_internalDevEnv, state);
        s_internalDevEnv = state;
    }

    /// <summary>Reads the values with the prefix. True when there was any. Names of unknown platforms and regions read as empty texts.</summary>
    public static bool LoadOverridedInfoFromGlobal(
        string? prefix, out string overridedProductCode, out string overridedPlatform, out string overridedRegion, out string overridedGroup)
    {
        (overridedProductCode, overridedPlatform, overridedRegion, overridedGroup) = ("", "", "", "");
        prefix = prefix?.Trim();
        if (string.IsNullOrEmpty(prefix) || Config.builtin[GeneralSettings] is not { IsObject: true } settings) return false;
        string platform = settings.Get(Key(prefix, PlatformField), ""), region = settings.Get(Key(prefix, RegionField), "");
        if (IsName<BuildPlatformGroup>(platform)) overridedPlatform = platform;
        if (IsName<DistributionRegion>(region)) overridedRegion = region;
        JsonNode? group = settings[Key(prefix, GroupField)], productCode = settings[Key(prefix, ProductCodeField)];
        (overridedGroup, overridedProductCode) = (group?.Text?.Trim() ?? "", productCode?.Text?.Trim() ?? "");
        // A group or product code counts by being present, even if its text is blank, whereas a
        // platform or region counts only with a known name.
        return overridedPlatform.Length > 0 || overridedRegion.Length > 0 || group != null || productCode != null;
    }

    /// <inheritdoc cref="LoadOverridedInfoFromGlobal(string, out string, out string, out string, out string)"/>
    public static bool LoadOverridedInfoFromGlobal(string? prefix, out string overridedPlatform, out string overridedRegion, out string overridedGroup) =>
        LoadOverridedInfoFromGlobal(prefix, out _, out overridedPlatform, out overridedRegion, out overridedGroup);

    /// <summary>
    /// Changes hold for the run; the answer tells whether they were also saved. A null platform or product code stays as it is, an empty text removes.
    /// </summary>
    public static bool SaveOverridedInfoToGlobal(
        string? prefix, string? overridedProductCode, string? overridedPlatform, string? overridedRegion, string? overridedGroup)
    {
        prefix = prefix?.Trim();
        if (string.IsNullOrEmpty(prefix)) return false;
        try
        {
            JsonNode builtin = Config.builtin;
            // Creates the section if it is missing and writes into the same Config.builtin that
            // LoadOverridedInfoFromGlobal reads, so a change is visible there before it is saved.
            if (builtin[GeneralSettings] is not { IsObject: true } settings) builtin[GeneralSettings] = settings = JsonNode.NewObject();
            string region = overridedRegion?.Trim() ?? "";
            // Unlike the platform, the region has no null check: null, a blank text or an unknown
            // name removes the stored one. The group is likewise removed by null.
            Store(RegionField, IsName<DistributionRegion>(region) ? region : "");
            if (overridedPlatform != null)
            {
                bool isKnown = EnumInt32<BuildPlatformGroup>.TryParse(overridedPlatform, out BuildPlatformGroup platform, StringComparison.Ordinal);
                Store(PlatformField, isKnown ? EnumInt32<BuildPlatformGroup>.ToString(platform) : "");
            }
            Store(GroupField, overridedGroup?.Trim() ?? "");
            if (overridedProductCode != null) Store(ProductCodeField, overridedProductCode);
            return Config.Save(Config.Key_Builtin);

            void Store(string field, string value) => settings[Key(prefix, field)] = value.Length > 0 ? value : null;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>
    /// Passes an empty product code, not null, so this form also removes a product code stored
    /// under the prefix.
    /// </summary>
    public static bool SaveOverridedInfoToGlobal(string? prefix, string? overridedPlatform, string? overridedRegion, string? overridedGroup) =>
        SaveOverridedInfoToGlobal(prefix, "", overridedPlatform, overridedRegion, overridedGroup);

    static string Key(string prefix, string field) => Config.CombinePrefix(prefix, field, Config.KeyPrefixSplitter);

    /// <summary>
    /// A name whose value is 0 is refused as well, so it reads as no override, and saving it as a
    /// region removes the entry.
    /// </summary>
    static bool IsName<T>(string text) => EnumInt32<T>.TryParse(text, out T value, StringComparison.Ordinal) && EnumInt32<T>.ToInt32(value) != 0;
}
