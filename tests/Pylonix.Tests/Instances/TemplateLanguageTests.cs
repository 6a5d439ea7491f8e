/*
 * Checks which template a prefab path leads to when the language, GlobalStatus.curAssetVariant,
 * changes between or during loads. The stage holds Sign in a plain, a French and a Thai form and
 * Fence in a plain one only, each in a bundle of its own. Instance names begin with the number of
 * their bundle, so their first two characters tell which template was used.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Loading;

public sealed class TemplateLanguageTests : IDisposable
{
    const string Sign = "Sign", Fence = "Fence", French = "Localized/Far/fr", Thai = "Localized/Far/th", Root = "Resources/";

    readonly BundleStage _stage = new BundleStage().Add("10", name: Root + Sign).Add("11", name: $"{Root}{French}/{Sign}")
        .Add("12", name: $"{Root}{Thai}/{Sign}").Add("13", name: Root + Fence).Open();

    public TemplateLanguageTests() => GameObjectPool.Create();

    /// <summary>
    /// The language is static and has to be plain again for other tests. The pools go before the
    /// stage that their templates come from.
    /// </summary>
    public void Dispose()
    {
        GlobalStatus.curAssetVariant = "";
        GameObjectPool.CleanBeforeDestroy();
        GameObjectPool.Destroy();
        _stage.Dispose();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void After_a_change_of_language_instances_come_from_its_own_template(bool async)
    {
        string Load(string language, string path = Sign, string? variant = null)
        {
            GlobalStatus.curAssetVariant = language;
            AssetReference reference = AssetLoader.LoadPrefab(path, PoolName.Default, async, assetVariant: variant);
            Until(() => reference.instancedGO != null);
            Assert.True(reference.isLoaded);
            return reference.instancedGO!.name[..2];
        }
        // The calls run from left to right. The plain sign is asked for again at the end, to show
        // that the languages in between have not taken its place.
        Assert.Equal(("10", "11", "12", "10"), (Load(""), Load(French), Load(Thai), Load("")));
        // Fence has no French form and falls back to 13. A variant that is given with the call
        // goes before the language: French wins over Thai and gives 11.
        Assert.Equal(("13", "13", "11"), (Load("", Fence), Load(French, Fence), Load(Thai, variant: French)));
    }

    [Fact]
    public void What_is_loaded_ahead_is_of_the_language_of_now()
    {
        // The plain template is in the pool already, so a preload that looked only at the path
        // would wrongly find 10.
        AssetLoader.LoadPrefab(Sign, PoolName.Default, async: false);
        GlobalStatus.curAssetVariant = French;
        AssetReference ahead = AssetLoader.PreloadPrefab(Sign, strongRef: true, 0);
        Until(() => ahead.isLoaded);
        Assert.Equal("11", ahead.name);
    }

    /// <summary>The plain template that was asked for by its whole path used to pass for that of the language, and the other way round.</summary>
    [Theory]
    [InlineData(French, $"Assets/{Root}{Sign}.prefab", "10", "11", "10")]
    [InlineData("", $"Assets/{Root}{French}/{Sign}.prefab", "11", "11", "10")]
    public void A_path_from_the_root_names_one_template_and_changes_nobody_elses(string language, string path, string own, string french, string plain)
    {
        string Load(string language, string path)
        {
            GlobalStatus.curAssetVariant = language;
            return AssetLoader.LoadPrefab(path, PoolName.Default, async: false).instancedGO!.name[..2];
        }
        // In the first row French is set, yet the whole path gives 10, then Sign gives 10, 11 and
        // 10, and the whole path 10 again. The repeats show that neither way of asking has changed
        // the other.
        Assert.Equal((own, plain, french, plain, own), (Load(language, path), Load("", Sign), Load(French, Sign), Load("", Sign), Load(language, path)));
    }

    [Fact]
    public void What_is_loaded_ahead_is_kept_also_when_the_language_changes_meanwhile()
    {
        GlobalStatus.curAssetVariant = French;
        bool isTold = false;
        AssetReference ahead = AssetLoader.PreloadPrefab(Sign, strongRef: true, 0, (_, _, _) => isTold = true);
        // The language changes before the preload is told to be done; it must still end with the
        // French template and its one strong reference.
        GlobalStatus.curAssetVariant = "";
        Until(() => isTold);
        Assert.Equal(("11", 1), (ahead.name, ahead.prefabPool?.strongRefCount));
    }

    static void Until(Func<bool> condition) => StepUntil(() =>
    {
        AssetLoader.TickAsyncLoading();
        return condition();
    });
}
