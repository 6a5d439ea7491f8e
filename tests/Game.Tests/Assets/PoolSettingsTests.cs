/*
 * Checks that pool settings reach their prefab whether a path is short or full, with or without
 * extension. Each case writes a setting under one spelling, applies it to the pools and loads the
 * prefab under another.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Assets;

public sealed class PoolSettingsTests : IDisposable
{
    const string Acorn = "Models/Acorn/Acorn";

    readonly InstalledAssets _bundles = new();

    public void Dispose() => _bundles.Dispose();

    [Theory]
    [InlineData("Assets/Resources/Models/Acorn/Acorn.prefab", Acorn)]
    [InlineData(Acorn, Acorn + ".prefab")]
    [InlineData(Acorn + ".prefab", "Assets/Resources/Models/Acorn/Acorn")]
    public void Settings_make_instances_ahead_however_the_path_is_written(string inSettings, string inCode)
    {
        JsonNode settings = ApplicationStreamingAssetsLoader.Config.global;
        settings["prefab_pool_settings"] = JsonNode.Parse($$"""{ "{{inSettings}}": { "num": 3 } }""");
        AssetSettings.ApplyToPools();
        // The configuration is shared, so the entry is removed once it has been applied.
        settings["prefab_pool_settings"] = null;
        AssetReference acorn = AssetLoader.LoadPrefab(inCode, PoolName.Default, async: false);
        // Three instances in all and one in use: the load took one that was made ahead instead of
        // adding a fourth.
        Assert.Equal((3, 1), (acorn.prefabPool!.totalCount, acorn.prefabPool.spawnedCount));
    }
}
