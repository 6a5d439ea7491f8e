/*
 * Checks which scene opens when two requests or two equal names compete. One test holds Pond back
 * through a static hook until Clearing is open, and expects Pond to give up. The other opens a
 * second bundle whose scene has the same file name, and asks for Pond by its full path. Dispose
 * clears the hook and leaves the open scene before it disposes the bundles.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;

namespace Game.Tests.Assets;

public sealed class SceneReferenceTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine", Clearing = "Assets/Scenes/output/Clearing.engine";

    readonly InstalledAssets _bundles = new();

    public SceneReferenceTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    public void Dispose()
    {
        BaseLoadReq._ItsTimeToAsyncLoadHook = null;
        SceneManager.LoadScene("Off");
        _bundles.Step();
        _bundles.Dispose();
    }

    /// <summary>The one whose bundles took longest used to win.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Of_two_scenes_the_one_that_was_asked_for_last_stays(bool async)
    {
        bool isHeldBack = true;
        // The lambda reads the variable on each call, so setting it to false below lets Pond go
        // on.
        BaseLoadReq._ItsTimeToAsyncLoadHook = (_, _, key, _, _) => key != Pond || !isHeldBack;
        List<bool> heard = [];
        AssetReference pond = AssetLoader.LoadScene(Pond, null, true, (scene, _) => heard.Add(scene.isLoaded))!;
        AssetReference clearing = AssetLoader.LoadScene(Clearing, null, async)!;
        _bundles.StepUntil(() => clearing.isLoaded);
        isHeldBack = false;
        _bundles.StepUntil(() => heard.Count > 0);
        for (int i = 0; i < 20; i++) _bundles.Step();
        // The overtaken request still gets its callback, exactly once, and finds the scene not
        // loaded.
        Assert.Equal([false], heard);
        Assert.Equal((true, Clearing, null), (clearing.isLoaded, SceneManager.GetActiveScene().path, pond.asset));
        AssetReference.Delete(pond);
        AssetReference.Delete(clearing);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_scene_is_told_from_others_of_its_name_by_its_folder(bool async)
    {
        // Opens the bundle of the wanted scene ahead of the other one. Both are then open when the
        // scene is asked for, and the name Pond alone would fit either.
        HandleRef<AssetObject> own = ABMApi.Load(Pond, null, AssetLoadFlag.StrongReferences);
        var writer = new BundleWriter();
        writer.Add(new BundleEntry("Assets/Other/Pond.engine", nameof(Scene), "other"), """{"objects": []}"""u8.ToArray());
        AssetBundle other = AssetBundle.LoadFromMemory(writer.ToArray())!;
        AssetReference? pond = AssetLoader.LoadScene(Pond, null, async);
        // The pattern is also false for null, so a refused load does not pass as a loaded scene.
        _bundles.StepUntil(() => pond is { isLoaded: true });
        AssetReference.Delete(pond);
        AssetObject.Delete(ref own);
        other.Unload(true);
    }
}
