/*
 * Checks UConfig, a component that holds typed settings by key and fills them from a Lua table in
 * a file. Tests change the settings directly or write a UConfig.lua and load it, then read values
 * back with a fallback that shows whether a conversion took place. LoadFromFile replaces what was
 * there, while AddFromFile merges into it. The component sits on a game object of its own, which
 * Dispose destroys before the fixture cleans up.
 */
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using NativeLua.Tests;

namespace Morvek.Tests.Settings;

public sealed class SettingsTests : DatasetFixture
{
    readonly UConfig _settings = new GameObject().AddComponent<UConfig>();

    public override void Dispose()
    {
        EngineObject.DestroyImmediate(_settings.gameObject);
        base.Dispose();
    }

    bool Load(string text)
    {
        Write("UConfig.lua", text);
        return _settings.LoadFromFile("UConfig.lua", ProjectPath.writableStreamingAssets);
    }

    [Fact]
    public void The_shipped_file_is_read_without_error()
    {
        Write("UConfig.lua", Shipped("UConfig.lua"));
        Assert.True(_settings.LoadFromFile("UConfig.lua", ProjectPath.writableStreamingAssets));
        Assert.EndsWith("/UConfig.lua", _settings.srcPath);
        Assert.Equal((1.5f, 2), (_settings.GetValue("Camera_Shake_MaxAmount", 0f), _settings.GetValue("Monster_Blink_Power", 0)));
        Assert.Equal(1, _settings.GetValue("Monster_Blink_Curve", (AnimationCurve?)null).Evaluate(0.25f));
        Assert.Equal("Seconds", _settings.values.Single(value => value.key == "Monster_Blink_Time").desc);
        // Loaded settings are sorted by the ordinal order of their keys.
        Assert.Equal(_settings.values.Select(value => value.key).Order(System.StringComparer.Ordinal), _settings.values.Select(value => value.key));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Every_setting_can_be_read_as_any_kind()
    {
        // __type_list__ gives the kind of each key. hidden has a value but no kind and odd has an
        // unknown kind, so both are missing afterwards. empty and none have a kind but no value.
        // The kind of text is written as a string and is accepted all the same.
        Assert.True(Load("""
            {__type_list__={speed=2,name=3,jump=4,on=0,word=3,empty=3,yes=3,bare=4,none=4,odd=9,text='1'},speed=1.9,name="12",on=true,word='w',yes='TRUE',
            jump={preWrapMode=1,postWrapMode=2,keys={{0,0,0,0,1},{1,2,0,1,0}}},bare={},hidden=5,text=7.9}
            """));
        // Fallback 5 shows where no number could be made: 'w' and the missing value. 1.9 and 7.9
        // are cut, the text "12" is parsed and true counts as 1.
        Assert.Equal((1, 12, 1, 5, 5, 7), (Int("speed"), Int("name"), Int("on"), Int("word"), Int("empty"), Int("text")));
        // The fallback is true. The texts "12" and 'w' give false and 'TRUE' gives true whatever
        // its case; empty and the curve fall back.
        Assert.Equal((false, false, true, true, true), (Flag("name"), Flag("word"), Flag("empty"), Flag("yes"), Flag("jump")));
        Assert.Equal(("1.9", "true", "none", "none"), (Text("speed"), Text("on"), Text("jump"), Text("hidden")));
        Assert.Equal((1.9f, 12, 1), (Float("speed"), Float("name"), Float("on")));

        AnimationCurve jump = _settings.GetValue("jump", UConfig.DefaultCurve);
        Assert.Equal((WrapMode.Once, WrapMode.Loop), (jump.preWrapMode, jump.postWrapMode));
        // The second key is {1,2,0,1,0}: its first two numbers are time and value, and the fourth
        // and fifth the in and out tangents.
        Assert.Equal((1, 2, 1, 0), (jump[1].time, jump[1].value, jump[1].inTangent, jump[1].outTangent));
        // An empty table gives a curve without keys, whereas a key with no value at all gives the
        // shared default curve.
        Assert.Equal(0, _settings.GetValue("bare", UConfig.DefaultCurve).length);
        Assert.Same(UConfig.DefaultCurve, _settings.GetValue("none", (AnimationCurve?)null));
        Assert.Same(jump, _settings.GetValue("speed", jump));
        Assert.False(_settings.Contains("odd") || _settings.Contains("hidden") || _settings.Contains("speed", UConfig.Value.Type.Int));
        Assert.Empty(TakeErrors());

        int Int(string key) => _settings.GetValue(key, 5);
        bool Flag(string key) => _settings.GetValue(key, true);
        float Float(string key) => _settings.GetValue(key, 5f);
        string Text(string key) => _settings.GetValue(key, "none");
    }

    [Fact]
    public void Another_kind_keeps_place_and_description()
    {
        // Ordinal order puts capitals first, so the settings lie as C, a, b and b has index 2.
        foreach (string key in new[] { "b", "C", "a" }) _settings.SetValue(key, 1);
        _settings.SetValueDesc("b", "text");
        int version = _settings.version;
        _settings.SetValue("b", "x");
        // Changing the kind of an existing setting leaves the version as it was; removing one
        // raises it by 1.
        Assert.Equal((version, "x", "text"), (_settings.version, _settings.GetValue("b", ""), _settings.values[2].desc));
        _settings.RemoveAt(0);
        // Removing C moves a to index 0, and a must still be found there.
        Assert.Equal((version + 1, 0, 1), (_settings.version, _settings.GetValue("C", 0), _settings.GetValue("a", 0)));

        UConfig copy = EngineObject.Instantiate(_settings);
        copy.SetValue("a", 2);
        // The copy has settings of its own, so changing a in it leaves the source at 1.
        Assert.Equal(("x", 1), (copy.GetValue("b", ""), _settings.GetValue("a", 0)));
        EngineObject.DestroyImmediate(copy.gameObject);
    }

    [Fact]
    public void Settings_of_a_scene_lie_in_any_order()
    {
        foreach (string key in new[] { "a", "b", "c" }) _settings.SetValue(key, 1);
        // The list may be in an order that the class did not make. A search that relied on sorting
        // could miss a and add it again, which the count of 3 rules out.
        _settings.values.Reverse();
        _settings.SetValue("a", 2);
        Assert.True(_settings.SetValueDesc("a", "text"));
        Assert.Equal((2, 3), (_settings.GetValue("a", 0), _settings.values.Count));
    }

    [Fact]
    public void A_file_without_a_table_empties_the_settings()
    {
        _settings.SetValue("a", 1);
        // A table without a type list is valid, so the load succeeds, but a has no kind and is not
        // kept.
        Assert.True(Load("{ a = 1 }"));
        Assert.Empty(_settings.values);
        // Each of these texts fails, and the old settings and the source path are cleared even so.
        // "return {}" fails as well, because the file is to hold the bare table. An empty file
        // fails without a report.
        foreach (string text in new[] { "", "{", "5", "return {}" })
        {
            _settings.SetValue("a", 1);
            Assert.False(Load(text));
            Assert.Equal((0, ""), (_settings.values.Count, _settings.srcPath));
            Assert.Equal(text != "", TakeErrors().Any(static error => error.Contains("'UConfig.lua'")));
        }
        Assert.False(_settings.LoadFromFile("none.lua", ProjectPath.writableStreamingAssets));
    }

    [Fact]
    public void Settings_of_a_scene_stay_unless_the_file_has_them_too()
    {
        Write("UConfig.lua", "{__type_list__={b=1},b=2}");
        foreach (string key in new[] { "c", "b", "a" }) _settings.SetValue(key, 1);
        Assert.True(_settings.AddFromFile("UConfig.lua", ProjectPath.writableStreamingAssets));
        // Only b comes from the file; c and a stay, and the result is sorted by key.
        Assert.Equal(["a 1", "b 2", "c 1"], _settings.values.Select(value => $"{value.key} {_settings.GetValue(value.key, 0)}"));
        Assert.False(_settings.AddFromFile("none.lua", ProjectPath.writableStreamingAssets));
        Assert.Equal(3, _settings.values.Count);
    }

    [Fact]
    public void There_is_one_for_the_game()
    {
        // The fixture's own component is removed first, so that sharedInstance has to make one
        // under the root.
        EngineObject.DestroyImmediate(_settings.gameObject);
        UConfig shared = UConfig.sharedInstance!;
        Assert.Equal(("[UConfig]", Root.root), (shared.name, shared.transform.parent));
        Assert.Same(shared, UConfig.sharedInstance);
        EngineObject.DestroyImmediate(shared.gameObject);
    }
}
