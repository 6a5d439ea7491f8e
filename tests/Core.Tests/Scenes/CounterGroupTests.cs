/*
 * Tests the counting in GOU_CounterGroup, first of plain names and objects, then of components
 * that several users share. A user acquires a component under a key or a reference, and the
 * component is removed when the last one releases it, unless it was on the object before anyone
 * asked. TestObjects owns the objects and clears them away in Dispose.
 */
using System;
using Engine;
using ZUVovadar;

namespace Morvek.Tests.Scenes;

public sealed class CounterGroupTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose() => _objects.Dispose();

    [Fact]
    public void Counters_never_fall_below_nothing_and_are_found_in_any_order()
    {
        var group = _objects.Add<GOU_CounterGroup>();
        foreach (string name in new[] { "b", "a", "c" }) group.EnsureCounter(name);
        // The names went in as b, a, c but are kept sorted as a, b, c. The first one not below
        // "bb" is c, at index 2.
        Assert.Equal(2, group.LowerBound("bb"));
        // The elements are evaluated from left to right: two adds give 1 and 2, two releases give
        // 1 and 0, and a release at zero stays at 0. With false as the second argument the counter
        // remains, holding 0.
        Assert.Equal([1, 2, 1, 0, 0], new[] { group.AddCounter("a"), group.AddCounter("a"), group.ReleaseCounter("a", false), group.ReleaseCounter("a", false),
            group.ReleaseCounter("a", false) });
        Assert.True(group.TryGet("a", out int left) && left == 0);
        group.AddCounter("a");
        // With true the counter is removed as it reaches zero, so "a" no longer exists.
        group.ReleaseCounter("a", true);
        Assert.False(group.Exists("a"));
        // An object serves as the key here. Its counter goes away with the last release, which
        // leaves no dynamic counter.
        Assert.Equal([1, 2, 1, 0],
            new[] { group.AddCounter(group), group.AddCounter(group), group.ReleaseCounter(group, true), group.ReleaseCounter(group, true) });
        Assert.False(group.hasAnyDynamicCounter);
        // Only b and c are left, hence 2. The tuple is evaluated in order, so empty is read after
        // the deletion.
        Assert.Equal((2, true), (group.DeleteAll(), group.empty));
    }

    [Fact]
    public void A_shared_component_goes_with_its_last_user_whatever_key_that_has()
    {
        GameObject owner = _objects.Add();
        var shared = GOU_CounterGroup.AquireComponentWithRef<Light>(owner, null, true);
        // A second user under another key gets the same component and raises the count to two, so
        // the first release answers false and the second one true.
        Assert.Same(shared, GOU_CounterGroup.AquireComponentWithKey<Light>(owner, "other", true));
        Assert.False(GOU_CounterGroup.ReleaseComponentWithRef<Light>(owner, null, true));
        Assert.True(shared != null);
        Assert.True(GOU_CounterGroup.ReleaseComponentWithKey(owner, ref shared, "other", true));
        Assert.Null(shared);
        // The component is looked up only after a step, so that a destruction put off to the end
        // of the frame has taken place.
        _objects.Host.Step(0.01);
        Assert.False(owner.TryGetComponent(out Light? _));
    }

    [Fact]
    public void A_component_that_was_there_before_stays()
    {
        GameObject owner = _objects.Add();
        var own = owner.AddComponent<Light>();
        GOU_CounterGroup.AquireComponentWithKey<Light>(owner, null, false);
        Light? target = own;
        // This is the last user, yet the answer is false and the light stays, because it was added
        // to the object directly before being acquired.
        Assert.False(GOU_CounterGroup.ReleaseComponentWithKey(owner, ref target, null, true));
        Assert.True(own != null);
    }
}
