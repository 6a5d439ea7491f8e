/*
 * Tests how names chosen at run time are mapped onto free engine layers and tags. Layers or tags
 * are first registered from an enum and a class of constants, then user names are remapped onto
 * them, and Dump reports who uses what. The tables are static, as is the debug switch, so Dispose
 * restores the switch and empties the tables for the next test.
 */
using System;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Scenes;

public sealed class DynamicNamesTests : IDisposable
{
    readonly bool _debugMode;

    public DynamicNamesTests()
    {
        TestHost.Get();
        // SetEnable returns the state that was there before, which Dispose needs.
        _debugMode = UDebug.SetEnable(true, false);
    }

    public void Dispose()
    {
        UDebug.SetEnable(_debugMode, false);
        DynamicLayers.Clear();
        DynamicTags.Clear();
    }

    [Fact]
    public void A_free_layer_serves_one_name_for_each_usage()
    {
        Assert.Equal(2, DynamicLayers.RegisterCustomBuiltinLayers(typeof(Layer), typeof(LayerNumbers), ""));
        // The result counts new layers only, so registering the same pair again gives 0.
        Assert.Equal(0, DynamicLayers.RegisterCustomBuiltinLayers(typeof(Layer), typeof(LayerNumbers), ""));
        (string Name, int Usage, bool Fits, int Layer)[] cases =
        [
            ("glow", 0, true, 24), ("bodies", 1, true, 24), ("bodies", 2, false, 24), ("sounds", 33, true, 25),
            ("shadows", 0, true, 25), ("more shadows", 32, false, -1), ("", 5, false, -1),
        ];
        // Usages share a layer unless they clash, and usages 32 apart clash, just as 1 << 33
        // equals 1 << 1 in C#. So 33 meets 'bodies' (1) on layer 24 and moves to 25, where 0 is
        // still free for 'shadows'. Then 32 counts as 0, which both layers have given away, and
        // the answer is -1. 'bodies' asked again with usage 2 is refused but keeps layer 24.
        foreach (var (name, usage, fits, layer) in cases)
        {
            // The name stands on both sides so that a failure tells which case it was.
            Assert.Equal((name, fits), (name, DynamicLayers.RemapUserLayer(name, 100, usage)));
            Assert.Equal((name, layer), (name, DynamicLayers.ConvertUserLayer2Engine(name)));
        }

        using var log = new LogNotes();
        DynamicLayers.Dump();
        Assert.Equal(1, log.Count("DynamicLayers Dump begin:\n[0]: 'LAYER_CUSTOM0', has been used as 'glow', 'bodies'\n[1]: 'LAYER_CUSTOM1', has"));
    }

    [Fact]
    public void A_prefix_chooses_the_layers_and_no_prefix_takes_all()
    {
        // LayerNumbers is a class and not an enum, so it offers no values to register.
        Assert.Equal(0, DynamicLayers.RegisterCustomBuiltinLayers(typeof(LayerNumbers), typeof(LayerNumbers), null));
        Assert.Equal(1, DynamicLayers.RegisterCustomBuiltinLayers(typeof(Layer), typeof(LayerNumbers), "Wat"));
        // Water went in with the prefix above, so the two new ones are First and Second.
        Assert.Equal(2, DynamicLayers.RegisterCustomBuiltinLayers(typeof(Layer), typeof(LayerNumbers), null));
    }

    [Fact]
    public void A_free_tag_serves_one_name()
    {
        Assert.Equal(1, DynamicTags.RegisterCustomBuiltinTags(typeof(Tag), typeof(TagNames), ""));
        Assert.True(DynamicTags.RemapUserTag("boss"));
        // The one free tag is taken by now, and a refusal meets the same name just as it meets a
        // new one.
        Assert.False(DynamicTags.RemapUserTag("boss"));
        Assert.False(DynamicTags.RemapUserTag("door"));

        using var log = new LogNotes();
        DynamicTags.Dump();
        Assert.Equal(1, log.Count("[0]: 'TAG_CUSTOM0', has been used as 'boss'\nDynamicTags Dump end."));
    }

    enum Layer { Water, First, Second }

    static class LayerNumbers
    {
        /// <summary>
        /// BeyondTheValues has no member in Layer and is never counted: the one and two layers of
        /// the prefix test make up the three values of the enum.
        /// </summary>
        public const int Water = 4, First = 24, Second = 25, BeyondTheValues = 26;
    }

    enum Tag { Player, Free }

    static class TagNames
    {
        public const string Player = "Player", Free = "TAG_CUSTOM0";
    }
}
