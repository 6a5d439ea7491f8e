/*
 * Checks that a pooled instance or a cached asset is ruled only by the AssetReference that
 * currently holds it. Most tests load through AssetLoader, give the object up in one way or
 * another, and load again to see whether the pool hands out the same Transform and what the older
 * reference can still do to it. The constructor sets the late-update register before anything is
 * loaded, and Dispose ends the installed bundles after each test. The last test turns from
 * instances to the marks that keep a prefab or an asset through a sweep.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Assets;

/// <summary>Pooled objects have one user after the other: none of them may reach what is the next one's.</summary>
public sealed class SharedInstanceTests : IDisposable
{
    const string Acorn = "Models/Acorn/Acorn", Silence = "Default/Sound/empty_sound.wav";

    readonly InstalledAssets _bundles = new();

    public SharedInstanceTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    public void Dispose() => _bundles.Dispose();

    [Fact]
    public void An_instance_that_somebody_else_has_given_back_belongs_to_its_next_user()
    {
        AssetReference first = Load();
        Transform instance = first.instancedGO!;
        first.pool!.Despawn(instance, true, false);
        AssetReference next = Load();
        // The equal Transform proves that the pool reused the instance, and the null that first
        // lost its claim although nobody has deleted it yet.
        Assert.Equal((null, instance), (first.instancedGO, next.instancedGO));
        AssetReference.Delete(first);
        Assert.True(instance.gameObject.activeSelf);
        AssetReference.Delete(next);
        Assert.False(instance.gameObject.activeSelf);
    }

    [Fact]
    public void Who_keeps_the_reference_of_an_effect_that_is_over_has_no_object()
    {
        AssetReference effect = AssetLoader.LoadVFX(new VFXPlayAtParams("Sparks", async: VFXUseAsyncLoad.False))!;
        Transform instance = effect.instancedGO!;
        VFXManager effects = VFXManager.sharedInstance!;
        effects.Remove(instance.GetComponent<VFXBase>());
        // The removed effect gets 100 ticks of 0.02, two seconds in all, to return to its pool
        // before the next load asks for one.
        for (int i = 0; i < 100; i++)
        {
            _bundles.Step();
            effects.Tick(0.02f);
        }
        AssetReference next = AssetLoader.LoadVFX(new VFXPlayAtParams("Sparks", async: VFXUseAsyncLoad.False))!;
        Assert.Equal((null, instance), (effect.instancedGO, next.instancedGO));
    }

    [Fact]
    public void An_instance_that_its_user_shows_himself_disappears_with_its_reference()
    {
        AssetReference reference = AssetLoader.LoadPrefab(Acorn, PoolName.Default, async: false, disableAutoActivation: true);
        (Transform instance, SpawnPool pool) = (reference.instancedGO!, reference.pool!);
        Assert.False(instance.gameObject.activeSelf);
        instance.gameObject.SetActive(true);
        AssetReference.Delete(reference);
        // Being hidden is not enough: the instance must also hang under the group of its pool,
        // which was read before the deletion.
        Assert.Equal((false, pool.group), (instance.gameObject.activeSelf, instance.parent));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_locks_of_an_instance_end_with_its_reference(bool isGivenBack)
    {
        AssetReference first = Load();
        (Transform instance, PrefabPool template) = (first.instancedGO!, first.prefabPool!);
        // Tuple elements are evaluated from left to right, so the count goes 1, 2, 1 and one lock
        // is deliberately left open.
        Assert.Equal((1, 2, 1), (first.LockPrefabPoolInstance(), first.LockPrefabPoolInstance(), first.UnlockPrefabPoolInstance()));
        if (isGivenBack) first.pool!.Despawn(instance, true, false);
        AssetReference other = Load();
        Assert.NotSame(instance, other.instancedGO);
        AssetReference.Delete(first);
        // The open lock went with first, so the instance is free again, while other still holds
        // its own.
        Assert.Same(instance, Load().instancedGO);
        Assert.Equal(0, template.lockCount);
    }

    /// <summary>Whoever clears everything also drops what others wanted to keep.</summary>
    [Fact]
    public void A_reference_from_before_a_clearing_does_not_let_go_of_what_is_kept_since()
    {
        AssetReference Template() => AssetLoader.PreloadPrefab(Acorn, strongRef: true, 0);
        AssetReference template = Template();
        _bundles.StepUntil(() => template.isLoaded);
        AssetReference user = Load();
        PrefabLoader.Sweep(true, includeImmortals: true);
        Template();
        // The strong reference behind this one fell to the sweep. Deleting it must not take away
        // the one that the second Template call made, so the count stays 1.
        AssetReference.Delete(template);
        Assert.Equal(1, user.prefabPool!.strongRefCount);

        AssetManager cache = AssetManager.sharedInstance!;
        AssetReference sound = AssetLoader.PreloadGeneric(Silence, strongRef: true)!;
        _bundles.StepUntil(() => sound.isLoaded);
        cache.DiscardAll();
        // Loads the sound anew and drops it at once, so that only the immortal mark can carry it
        // through the sweep below.
        AssetReference.Delete(AssetLoader.LoadGeneric(Silence, null));
        cache.SetImmortal(Silence, true);
        AssetReference.Delete(sound);
        cache.Sweep(true);
        Assert.Equal(1, cache.cacheSize);
    }

    static AssetReference Load() => AssetLoader.LoadPrefab(Acorn, PoolName.Default, async: false);
}
