/*
 * Reads and writes the overrides kept in the "general_settings" object of the built-in config. One
 * object can hold several sets, told apart by a prefix that Key joins to the field name for
 * loading and saving alike. Loading checks platform and region with IsName before giving them out,
 * while group and product code are free text. Saving changes the config in memory first and then
 * writes it with Config.Save, so a false may come after the values have already changed for this
 * run.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Assets.Plugins.Launcher;

// A package can be told in its built-in settings to take product, platform, region and group from elsewhere than its build.
public partial class ApplicationWorkingEnv
{
    const string GeneralSettings = "general_settings";
    const string ProductCodeField = "overridedProductCode", PlatformField = "overridedPlatform", RegionField = "overridedRegion", GroupField = "overridedGroup";

    /// <summary>True when there was any. Names of unknown platforms and regions read as empty texts.</summary>
    public static bool LoadOverridedInfoFromGlobal(
        string? prefix, out string overridedProductCode, out string overridedPlatform, out string overridedRegion, out string overridedGroup)
    {
        (overridedProductCode, overridedPlatform, overridedRegion, overridedGroup) = ("", "", "", "");
        prefix = prefix?.Trim();
        // A blank prefix or a missing section gives false, with the four texts already set to
        // empty.
        if (string.IsNullOrEmpty(prefix) || Config.builtin[GeneralSettings] is not { IsObject: true } settings) return false;
        string platform = settings.Get(Key(prefix, PlatformField), ""), region = settings.Get(Key(prefix, RegionField), "");
        if (IsName<BuildPlatformGroup>(platform)) overridedPlatform = platform;
        if (IsName<DistributionRegion>(region)) overridedRegion = region;
        JsonNode? group = settings[Key(prefix, GroupField)], productCode = settings[Key(prefix, ProductCodeField)];
        (overridedGroup, overridedProductCode) = (group?.Text?.Trim() ?? "", productCode?.Text?.Trim() ?? "");
        // Platform and region count when their names are known, but group and product code count
        // by being there. A group of blanks gives an empty text and still true.
        return overridedPlatform.Length > 0 || overridedRegion.Length > 0 || group != null || productCode != null;
    }

    /// <inheritdoc cref="LoadOverridedInfoFromGlobal(string, out string, out string, out string, out string)"/>
    public static bool LoadOverridedInfoFromGlobal(string? prefix, out string overridedPlatform, out string overridedRegion, out string overridedGroup) =>
        LoadOverridedInfoFromGlobal(prefix, out _, out overridedPlatform, out overridedRegion, out overridedGroup);

    /// <summary>Changes hold for the run; the answer tells whether they were also saved. A null platform or product code stays as it is, an empty text removes.</summary>
    public static bool SaveOverridedInfoToGlobal(
        string? prefix, string? overridedProductCode, string? overridedPlatform, string? overridedRegion, string? overridedGroup)
    {
        prefix = prefix?.Trim();
        if (string.IsNullOrEmpty(prefix)) return false;
        try
        {
            JsonNode builtin = Config.builtin;
            // A section that is missing or not an object is replaced by a new one, which must hang
            // in the config before Save writes it.
            if (builtin[GeneralSettings] is not { IsObject: true } settings) builtin[GeneralSettings] = settings = JsonNode.NewObject();
            string region = overridedRegion?.Trim() ?? "";
            // Unlike platform and product code, a null region or group is not left alone: it
            // becomes an empty text and clears the field. So does an unknown region.
            Store(RegionField, IsName<DistributionRegion>(region) ? region : "");
            if (overridedPlatform != null)
            {
                bool isKnown = EnumInt32<BuildPlatformGroup>.TryParse(overridedPlatform, out BuildPlatformGroup platform, StringComparison.Ordinal);
                Store(PlatformField, isKnown ? EnumInt32<BuildPlatformGroup>.ToString(platform) : "");
            }
            Store(GroupField, overridedGroup?.Trim() ?? "");
            if (overridedProductCode != null) Store(ProductCodeField, overridedProductCode);
            return Config.Save(Config.Key_Builtin);

            // An empty text is stored as null, not as "", because loading counts a group or
            // product code that is there even when it is empty.
            void Store(string field, string value) => settings[Key(prefix, field)] = value.Length > 0 ? value : null;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>
    /// Passes an empty product code, not null, so this call also removes a stored one.
    /// </summary>
    public static bool SaveOverridedInfoToGlobal(string? prefix, string? overridedPlatform, string? overridedRegion, string? overridedGroup) =>
        SaveOverridedInfoToGlobal(prefix, "", overridedPlatform, overridedRegion, overridedGroup);

    static string Key(string prefix, string field) => Config.CombinePrefix(prefix, field, Config.KeyPrefixSplitter);

    /// <summary>
    /// Case must match, and a name whose value is 0 is refused, since 0 stands for no choice.
    /// </summary>
    static bool IsName<T>(string text) => EnumInt32<T>.TryParse(text, out T value, StringComparison.Ordinal) && EnumInt32<T>.ToInt32(value) != 0;
}
