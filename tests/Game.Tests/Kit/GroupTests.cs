/*
 * Tests two components that put an object aside for a time. GOU_GameObjectMutex lets one light per
 * custom tag be shown, and GOU_LayerKeeper moves objects to another layer and back. The house
 * holds the first light and the second stands alone; as both have the same tag and the second
 * comes later, a test begins with the first one hidden.
 */
using System;
using System.Collections.Generic;
using Engine;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class GroupTests : IDisposable
{
    const string Tag = "Light_Test";

    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _house = new("house"), _first, _second;

    public GroupTests()
    {
        _first = MakeLight("first", _house.transform);
        _second = MakeLight("second", null);
    }

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_second);
        EngineObject.DestroyImmediate(_house);
    }

    static GameObject MakeLight(string name, Transform? parent, string tag = Tag)
    {
        var light = new GameObject(name);
        // Inactive until the tag is set, so that the mutex starts with the tag it is to share.
        light.SetActive(false);
        light.transform.SetParent(parent, false);
        light.AddComponent<GOU_CustomTag>().customTag = tag;
        light.AddComponent<GOU_GameObjectMutex>();
        light.SetActive(true);
        return light;
    }

    (bool, bool) Shown => (_first.activeSelf, _second.activeSelf);

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_last_one_of_a_tag_hides_the_one_before_which_comes_back_where_it_can_be_seen(bool isHouseThere)
    {
        Assert.Equal((false, true), Shown);
        // The first light is a child of the house. With the house hidden it could not be seen, and
        // so it stays switched off when the second goes.
        _house.SetActive(isHouseThere);
        _second.SetActive(false);
        Assert.Equal((isHouseThere, false), Shown);
    }

    sealed class Successor : Behaviour
    {
        [NotStored] public GameObject? Next;

        /// <summary>
        /// Runs in the middle of the hiding, so another light is shown before that call has come
        /// back.
        /// </summary>
        void OnDisable() => Next?.SetActive(true);
    }

    /// <summary>Both used to be seen: a window that closes opens the usual one, for instance.</summary>
    [Theory]
    [InlineData(Tag), InlineData("Light_Other")]
    public void What_shows_another_one_when_it_goes_leaves_one_of_each_tag(string tag)
    {
        GameObject third = MakeLight("third", null, tag), fourth = MakeLight("fourth", null, tag);
        _second.AddComponent<Successor>().Next = third;
        _second.SetActive(true);
        // Hides the second light, whose OnDisable shows the third. With the same tag that one
        // competes with the first, with the other tag with the fourth.
        _first.SetActive(true);
        GameObject[] group = tag == Tag ? [_first, _second, third, fourth] : [third, fourth];
        Assert.Single(group, static light => light.activeSelf);
        // Dispose disables the second light later, and Next would then be a destroyed object that
        // ?. does not recognise as null.
        _second.GetComponent<Successor>()!.Next = null;
        EngineObject.DestroyImmediate(third);
        EngineObject.DestroyImmediate(fourth);
    }

    [Fact]
    public void A_search_finds_hidden_ones_too_in_the_order_in_which_they_came()
    {
        List<GameObject> found = [];
        GOU_CustomTag.FindGameObjectsWithCustomTag(Tag, found, true, false);
        Assert.Equal([_first, _second], found);
        // The same list is passed again and comes back without the first light, so the search does
        // not add to what the list held.
        GOU_CustomTag.FindGameObjectsWithCustomTag(Tag, found, false, false);
        Assert.Equal([_second], found);
    }

    /// <summary>It used to stay behind, out of sight of the camera that shows the hero in a window.</summary>
    [Fact]
    public void What_a_hand_has_taken_moves_to_another_layer_with_the_hero()
    {
        const int Window = 5;
        GOU_LayerKeeper keeper = _house.AddComponent<GOU_LayerKeeper>();
        keeper.SetLayer(Window, true, 0);
        keeper.ResetLayer(true, 0);
        var taken = new GameObject("sword") { layer = 3 };
        taken.transform.SetParent(_first.transform, false);
        // The keeper has been through one round without the sword, so it has to look for children
        // afresh.
        keeper.SetLayer(Window, true, 0);
        Assert.Equal(Window, taken.layer);
        keeper.ResetLayer(true, 0);
        Assert.Equal((0, 3), (_house.layer, taken.layer));

        taken.transform.SetParent(_house.transform, false);
        keeper.SetLayer(Window, true, 0);
        taken.transform.SetParent(null);
        // No longer below the house, yet the sword still gets its 3 back, so the keeper must
        // remember what it moved.
        keeper.ResetLayer(true, 0);
        Assert.Equal(3, taken.layer);
        EngineObject.DestroyImmediate(taken);
    }

    /// <summary>The second change used to bring back what the first one had found.</summary>
    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_layer_that_the_game_sets_between_two_changes_is_kept_until_the_object_goes_to_its_pool(bool recursive)
    {
        const int Window = 5, Hidden = 7;
        GOU_LayerKeeper keeper = _house.AddComponent<GOU_LayerKeeper>();
        keeper.SetLayer(Window, recursive, 0);
        keeper.ResetLayer(recursive, 0);
        _house.layer = Hidden;
        // Nothing is held at this point, so this reset must leave the 7 alone.
        keeper.ResetLayer(recursive, 0);
        keeper.SetLayer(Window, recursive, 0);
        GameObject copy = EngineObject.Instantiate(_house);
        foreach (GameObject moved in (GameObject[])[_house, copy])
        {
            Assert.Equal(Window, moved.layer);
            moved.GetComponent<GOU_LayerKeeper>()!.ResetLayer(recursive, 0);
            Assert.Equal(Hidden, moved.layer);
            // Goes back further than ResetLayer: to 0, the layer from before the first change, and
            // not to the 7 set in between.
            moved.GetComponent<GOU_LayerKeeper>()!.OnDespawned();
            Assert.Equal(0, moved.layer);
        }
        EngineObject.DestroyImmediate(copy);
    }

    /// <summary>The one that was restored last used to bring the other one's layer back.</summary>
    [Theory]
    [InlineData(false, false), InlineData(false, true), InlineData(true, false), InlineData(true, true)]
    public void Two_keepers_of_an_object_leave_it_on_its_own_layer(bool innerBegins, bool innerEnds)
    {
        const int Window = 5, Effect = 6;
        GOU_LayerKeeper outer = _house.AddComponent<GOU_LayerKeeper>(), inner = _first.AddComponent<GOU_LayerKeeper>();
        if (innerBegins) inner.SetLayer(Effect, true, 0);
        outer.SetLayer(Window, true, 0);
        if (!innerBegins) inner.SetLayer(Effect, true, 0);
        (innerEnds ? inner : outer).ResetLayer(true, 0);
        // If the inner keeper ends first, the light falls back to the outer one's 5; if the outer
        // ends first, the house returns to 0 and the light is at 6. Who began makes no difference.
        Assert.Equal(innerEnds ? (Window, Window) : (0, Effect), (_house.layer, _first.layer));
        (innerEnds ? outer : inner).ResetLayer(true, 0);
        Assert.Equal((0, 0), (_house.layer, _first.layer));
    }
}
