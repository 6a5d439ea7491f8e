using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Localization;

namespace Content;

/// <summary>
/// Checks "envs" in the settings, the servers that the game talks to. The game passes over names that it does not know, and would play without updates, or
/// without a way to the store.
/// </summary>
static class EnvironmentCheck
{
    const string Section = "envs", Current = "current", Automatic = "Auto";

    static readonly string[] s_environments = ["internal", "dev", "prod"], s_block = ["cdn", Current, .. s_environments],
        s_regions = Enum.GetNames<DistributionRegion>(), s_platforms = Enum.GetNames<BuildPlatformGroup>(),
        s_addresses = ["name", "loginServerURL", "apiServerURL", "logUploadURL", "webURL", "appStoreURL", "remoteVersioningURL"];

    /// <summary>Each fault with the word of the file that it is about.</summary>
    internal static IEnumerable<(string Word, string Fault)> FindFaults(JsonNode settings) =>
        settings[Section] is { IsObject: true } all ? CheckBlock(all, [.. s_platforms, .. s_regions]) : [];

    /// <param name="sections">Names of the sections that may lie in this one: those of platforms have some for regions, which have none.</param>
    static IEnumerable<(string Word, string Fault)> CheckBlock(JsonNode block, string[] sections)
    {
        if (!block.IsObject) yield break;
        for (int i = 0; i < block.Count; i++)
        {
            (string name, JsonNode value) = (block.Names[i], block.Children[i]);
            IEnumerable<(string, string)> faults = [];
            if (sections.Contains(name)) faults = CheckBlock(value, s_platforms.Contains(name) ? s_regions : []);
            else if (s_environments.Contains(name)) faults = CheckEnvironment(name, value);
            else if (!s_block.Contains(name))
                faults = [(name, $"'{name}' is no platform or region that the game knows here, and none of {string.Join(", ", s_block)}")];
            foreach (var fault in faults) yield return fault;
        }
        if (block["cdn"] != null && block["prod"] == null)
            yield return ("cdn", "there is no 'prod' beside this 'cdn': players' games would send no beacons and logs, and know no way to the store");
        string[] names = [.. s_environments.Select(type => block[type]?.Get("name", "") ?? "").Where(static name => name != "")];
        if (block.Get(Current, Automatic) is var current && !current.Equals(Automatic, StringComparison.OrdinalIgnoreCase) && !names.Contains(current))
            yield return (current, $"'{Current}' is '{current}', and no environment beside it has this name");
    }

    static IEnumerable<(string Word, string Fault)> CheckEnvironment(string type, JsonNode environment)
    {
        if (!environment.IsObject || environment.Get("name", "") == "") yield return (type, $"'{type}' has no name: the game passes over it");
        for (int i = 0; environment.IsObject && i < environment.Count; i++)
        {
            if (environment.Names[i] is var name && !s_addresses.Contains(name))
                yield return (name, $"'{type}' has no '{name}', only {string.Join(", ", s_addresses)}");
        }
    }
}
