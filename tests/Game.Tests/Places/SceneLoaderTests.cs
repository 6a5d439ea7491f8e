/*
 * Checks that the scene loader opens and closes places and holds the bundle of a place just as
 * long as the place is open. Tests hand it a bundle handle together with the name of the place,
 * step the host so that the switch is carried out, and see from the handle whether the bundle has
 * been released. Closing leads to the empty scene "Off".
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using NativeLua;
using PlumeGame;

namespace Game.Tests.Places;

public sealed class SceneLoaderTests : IDisposable
{
    readonly InstalledBundles _bundles = new();

    /// <summary>
    /// The field initializer runs before this body, so the bundles are installed when the loader is
    /// set up.
    /// </summary>
    public SceneLoaderTests() => SceneLoader.Setup();

    public void Dispose()
    {
        SceneLoader.CloseScene();
        // The step carries out the close while the bundles can still be updated; the teardown that
        // follows closes them.
        _bundles.Step();
        _bundles.Dispose();
    }

    [Fact]
    public void A_place_keeps_its_bundle_until_it_is_left_also_when_it_is_opened_twice()
    {
        string path = SceneLoader.GetLevelFullPath("Pond");
        Assert.Equal(("Assets/Scenes/output/Pond.engine", true, false), (path, SceneLoader.LevelExists("Pond"), SceneLoader.LevelExists("Moon")));

        HandleRef<AssetObject> first = Open(path), second = Open(path);
        // Opening the same place again releases the first handle and keeps the second, so one
        // handle stays valid per open place.
        Assert.Equal((true, false, path), (first.IsNull(), second.IsNull(), SceneLoader.current));

        HandleRef<AssetObject> other = Open(SceneLoader.GetLevelFullPath("Clearing"));
        Assert.Equal((true, false), (second.IsNull(), other.IsNull()));

        SceneLoader.CloseScene();
        _bundles.Step();
        Assert.Equal((true, "", "Off"), (other.IsNull(), SceneLoader.current, SceneManager.GetActiveScene().name));
    }

    [Fact]
    public void Places_that_are_asked_for_in_a_row_leave_the_last_one_open()
    {
        AsyncOperation last = null!;
        // The earlier loads are not waited for, so they are still under way when the next is asked
        // for. Pond comes twice to show that the last request counts even if its place was asked
        // for before.
        foreach (string name in (string[])["Pond", "Clearing", "Pond"])
            last = SceneLoader.LoadSceneAsync(name, ABMApi.Load(SceneLoader.GetLevelFullPath(name), null, AssetLoadFlag.None))!;
        _bundles.StepUntil(() => last.isDone);
        Assert.Equal((SceneLoader.GetLevelFullPath("Pond"), "Pond"), (SceneLoader.current, SceneManager.GetActiveScene().name));
    }

    /// <summary>Each object holds all of its scene.</summary>
    [Fact]
    public void What_scripts_have_touched_in_a_place_goes_with_it()
    {
        LuaStartup.Ensure();
        ObjectCache known = ObjectCache.Get(LuaTasker.GetLuaMainThread());
        Open(SceneLoader.GetLevelFullPath("Pond"));
        // Pushing the root makes the cache know it, as a script that touches it would. Add gives
        // the handle for looking it up, and the pop leaves the Lua stack as it was.
        known.PushObject(known.L, SceneLoader.GetSceneRoot("Pond"), null);
        nint handle = known.Add(SceneLoader.GetSceneRoot("Pond")!);
        LuaDLL.lua_pop(known.L, 1);
        Assert.NotNull(known.GetObject(handle));
        SceneLoader.CloseScene();
        _bundles.Step();
        Assert.Null(known.GetObject(handle));
        LuaStartup.Uninitialize();
    }

    [Fact]
    public void A_place_opens_in_the_background_and_an_unknown_one_not_at_all()
    {
        string path = SceneLoader.GetLevelFullPath("Pond");
        AsyncOperation loading = SceneLoader.LoadSceneAsync("Pond", ABMApi.Load(path, null, AssetLoadFlag.None))!;
        _bundles.StepUntil(() => loading.isDone);
        Assert.NotNull(SceneLoader.GetSceneRoot("Pond"));
        using var log = new LogNotes();
        Assert.Null(SceneLoader.LoadSceneAsync("Moon", default));
        // The failed request also leaves Pond, so no place counts as current.
        Assert.Equal("", SceneLoader.current);
    }

    /// <summary>
    /// Loads the bundle, opens its place and steps twice so that the switch is done on return. The
    /// caller gets the handle that the loader now holds and must not release it.
    /// </summary>
    HandleRef<AssetObject> Open(string path)
    {
        HandleRef<AssetObject> assets = ABMApi.Load(path, null, AssetLoadFlag.None);
        Assert.False(assets.IsNull());
        SceneLoader.LoadScene(System.IO.Path.GetFileNameWithoutExtension(path), assets);
        _bundles.Step();
        _bundles.Step();
        return assets;
    }
}
