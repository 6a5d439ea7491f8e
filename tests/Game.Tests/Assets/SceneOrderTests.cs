/*
 * Checks that a scene which was asked for first cannot replace a later one when its bundles arrive
 * late. A static hook holds Pond back while Clearing opens; then Pond is let go and has to give
 * up. Dispose clears the hook and closes the open scene, with a step to carry this out, before it
 * disposes the bundles.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;

namespace Game.Tests.Assets;

public sealed class SceneOrderTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine", Clearing = "Assets/Scenes/output/Clearing.engine";

    readonly InstalledAssets _bundles = new();

    public SceneOrderTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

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
        // False holds a load back. Only Pond is affected, and only until the variable changes.
        BaseLoadReq._ItsTimeToAsyncLoadHook = (_, _, key, _, _) => key != Pond || !isHeldBack;
        List<bool> heard = [];
        AssetReference pond = AssetLoader.LoadScene(Pond, null, true, (scene, _) => heard.Add(scene.isLoaded))!;
        AssetReference clearing = AssetLoader.LoadScene(Clearing, null, async)!;
        _bundles.StepUntil(() => clearing.isLoaded);
        isHeldBack = false;
        _bundles.StepUntil(() => heard.Count > 0);
        // Pond has been reported as not loaded by now; these steps would show it if it opened
        // after all.
        for (int i = 0; i < 20; i++) _bundles.Step();
        Assert.Equal([false], heard);
        Assert.Equal((true, Clearing, null), (clearing.isLoaded, SceneManager.GetActiveScene().path, pond.asset));
        AssetReference.Delete(pond);
        AssetReference.Delete(clearing);
    }
}
