/*
 * Checks AssetObject, the record that holds loaded objects together with the bundle they came from
 * and their owner. Records are made with New and ended with Delete, which takes the handle by
 * reference. In between, the tests search a record by name and type, change its owner, and count
 * how often its bundle is taken and given back.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Assets;

public class AssetObjectTests
{
    /// <summary>
    /// Runs before each test, since the host has to exist before engine objects are made.
    /// </summary>
    public AssetObjectTests() => TestHost.Get();

    [Theory]
    [InlineData(31, "n00")]
    [InlineData(32, "n31")]
    public void Short_arrays_are_sorted_by_name(int count, string first)
    {
        // The names are made in falling order, n30 to n00 for 31 objects. That array gets sorted,
        // while one of 32 keeps its order and still starts with n31.
        EngineObject[] objects = [.. Enumerable.Range(0, count).Reverse().Select(static i => new TextAsset("") { name = $"n{i:00}" })];
        HandleRef<AssetObject> record = AssetObject.New(objects, "x", typeof(TextAsset), AssetLoadFlag.None);
        Assert.Equal(first, record.refvalue!.objs![0].name);
        // In both cases obj is the object that came first in the input.
        Assert.Equal($"n{count - 1:00}", record.refvalue.obj!.name);
        Assert.Equal("n07", record.refvalue.FindObject("n07", typeof(TextAsset))?.name);
        Assert.Null(record.refvalue.FindObject("n07", typeof(Mesh)));
        // A null type accepts any object, so it is the name that fails here.
        Assert.Null(record.refvalue.FindObject("n99", null));
        AssetObject.Delete(ref record);
    }

    [Fact]
    public void A_picture_that_an_update_has_changed_has_its_new_parts()
    {
        // Both rounds use the same path, but hat moves from index 1 to index 0. A position
        // remembered from the first round would find coat instead.
        foreach ((string name, string other) in (ReadOnlySpan<(string, string)>)[("boot", "hat"), ("hat", "coat")])
        {
            Sprite[] parts = [.. ((string[])[name, other]).Select(static name => new Sprite { name = name })];
            HandleRef<AssetObject> record = AssetObject.New(parts, "UI/changed.png", typeof(Sprite), AssetLoadFlag.None);
            Assert.Equal((parts[0], parts[1]), (record.refvalue!.FindObject(name, null), record.refvalue.FindObject(other, null)));
            AssetObject.Delete(ref record);
        }
    }

    [Fact]
    public void Bundles_are_taken_and_given_back_once()
    {
        int taken = 0, given = 0;
        HandleRef<Dataset.Value> cache = Veakref.Alloc(1);
        var bundle = new AssetBundleRef
        {
            guid = 7, owner = cache,
            vtable = new BundleRefVTable((_, _, _, _, _) => ++taken, (_, _, _, _, hash, _) => (given += hash) == 1),
        };
        HandleRef<AssetObject> record = AssetObject.New(new TextAsset("x"), "x", null, AssetLoadFlag.None, bundle), kept = record;
        // UnloadWeak and Delete may both want to give the bundle back, but between them it must
        // happen once.
        record.refvalue!.UnloadWeak();
        AssetObject.Delete(ref record);
        Assert.Equal((1, 1), (taken, given));
        Assert.True(kept.IsNull());
        // A cache that was closed has forgotten its references.
        record = AssetObject.New(new TextAsset("x"), "x", null, AssetLoadFlag.None, bundle);
        // The cache goes before the record, so the second bundle is taken but the callback for
        // giving back is not called again.
        Veakref.Delete(ref cache);
        AssetObject.Delete(ref record);
        Assert.Equal((2, 1), (taken, given));
    }

    [Fact]
    public void Owners_of_a_higher_level_take_over()
    {
        HandleRef<AssetObject> record = AssetObject.New(new TextAsset("x"), "x", null, AssetLoadFlag.None);
        Assert.True(record.refvalue!.SetOwner(AssetObject.Owner.Scope_AssetCache, this).changed);
        // A spawn pool cannot take the record from the asset cache, which stays the owner until
        // Scope_Reset clears it.
        Assert.False(record.refvalue.SetOwner(AssetObject.Owner.Scope_SpawnPool, "pool").changed);
        Assert.True(record.refvalue.IsOwnedBy(AssetObject.Owner.Scope_AssetCache, this));
        Assert.True(record.refvalue.SetOwner(AssetObject.Owner.Scope_Reset, null).changed);
        AssetObject.Delete(ref record);
    }

    [Fact]
    public void What_was_borrowed_outlives_its_record()
    {
        var text = new TextAsset("x");
        HandleRef<AssetObject> record = AssetObject.NewWithoutUnload(text, "x", null, AssetLoadFlag.None);
        AssetObject.Delete(ref record);
        // An engine object converts to false once destroyed, so this shows that deleting the
        // record left the text alive.
        Assert.True(text);
    }
}
