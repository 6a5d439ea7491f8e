using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using ZUVovadar;
using Flags = ZUVovadar.GOU_CustomTag.Flags;

namespace Launcher.Tests.Tags;

public sealed class CustomTagTests : IDisposable
{
    readonly List<GameObject> _made = [];

    public CustomTagTests() => TestHost.Get();

    public void Dispose()
    {
        foreach (GameObject owner in _made) EngineObject.DestroyImmediate(owner);
    }

    GOU_CustomTag Make(string name, string tag, params string[] flags)
    {
        var owner = new GameObject(name);
        _made.Add(owner);
        GOU_CustomTag component = owner.AddComponent<GOU_CustomTag>()!;
        component.customTag = tag;
        foreach (string flag in flags) component.AddFlag(flag);
        return component;
    }

    static string Find(string tag, bool includeInactive = true, Flags? flags = null)
    {
        List<GameObject> found = [];
        GOU_CustomTag.FindGameObjectsWithCustomTag(tag, found, includeInactive, false, flags);
        return string.Join(" ", found.Select(static owner => owner.name));
    }

    [Fact]
    public void Objects_are_found_by_their_present_tag_in_the_order_in_which_they_got_it()
    {
        GOU_CustomTag a = Make("a", "x"), b = Make("b", "x"), c = Make("c", "y");
        a.customTag = "y";
        b.customTag = "x";
        Assert.Equal(("b", "c a", ""), (Find("x"), Find("y"), Find("")));
        c.gameObject.SetActive(false);
        Assert.Equal("a", Find("y", includeInactive: false));
        EngineObject.DestroyImmediate(a.gameObject);
        b.customTag = null!;
        Assert.Equal(("", "c", ""), (Find("x"), Find("y"), b.customTag));
    }

    [Fact]
    public void Copies_are_tagged_like_their_original_and_an_object_that_never_woke_is_not_found_once_destroyed()
    {
        GOU_CustomTag original = Make("a", "x", "red", "big");
        GameObject copy = EngineObject.Instantiate(original.gameObject);
        copy.name = "copy";
        _made.Add(copy);
        copy.GetComponent<GOU_CustomTag>()!.RemoveFlag("red");
        Assert.Equal("a copy", Find("x", flags: new Flags(["small", "big"])));
        Assert.Equal("a", Find("x", flags: new Flags("red")));
        Assert.Equal("", Find("x", flags: default(Flags)));

        original.gameObject.SetActive(false);
        GameObject asleep = EngineObject.Instantiate(original.gameObject);
        EngineObject.DestroyImmediate(asleep);
        Assert.Equal("a copy", Find("x"));
    }

    [Fact]
    public void Modules_search_through_the_interface()
    {
        Make("a", "x").gameObject.AddComponent<Camera>();
        List<GameObject> found = [];
        GOU_ICustomTag.FindGameObjectsWithCustomTag("x", found, true, false);
        Assert.Equal("a", Assert.Single(found).name);
        Assert.Single(GOU_CustomTag.FindCamerasWithTag("x"));
    }

    [Fact]
    public void A_free_name_is_proposed_for_a_new_tag()
    {
        GOU_CustomTagsAsset tags = DataAsset.Create<GOU_CustomTagsAsset>();
        tags._CustomTagList = ["CustomTag_0", "CustomTag_1"];
        Assert.Equal("CustomTag_2", tags.AddTag());
        Assert.Equal(2, tags._CustomTagList.Count);
    }
}
