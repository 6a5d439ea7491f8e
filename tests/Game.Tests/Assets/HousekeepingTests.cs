/*
 * Checks how AssetLoaderUpdater spends frames that have no time left. Hooks count the bundle
 * steps, sweeps and load steps, while Run drives the updater for a number of frames under a given
 * loading priority. The hooks are static, so Dispose clears them.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;

namespace Game.Tests.Assets;

public sealed class HousekeepingTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    int _bundleSteps, _bundleSweeps, _loadSteps;

    public HousekeepingTests()
    {
        ABMApi.Func_Update = () => _bundleSteps++;
        ABMApi.Func_Sweep = _ => ++_bundleSweeps;
        AssetLoader.TickAsyncLoadingHookFunc = () => _loadSteps++;
    }

    public void Dispose() => (ABMApi.Func_Update, ABMApi.Func_Sweep, AssetLoader.TickAsyncLoadingHookFunc) = (null, null, null);

    [Fact]
    public void Without_time_left_sweeps_are_put_off_but_not_for_ever()
    {
        _host.Step(0.01);
        // Longer than any budget.
        ((ManualClock)_host.Clock).Advance(1);
        Run(1000, ThreadPriority.Normal);
        // Bundle steps come once a frame and load steps twice, but sweeps only 34 times in 1000
        // frames, about one frame in 30.
        Assert.Equal((1000, 34, 2000), (_bundleSteps, _bundleSweeps, _loadSteps));
        Run(10, ThreadPriority.High);
        // Under high priority each of the 10 frames sweeps, so 34 + 10 = 44.
        Assert.Equal(44, _bundleSweeps);
    }

    static void Run(int frames, ThreadPriority loading)
    {
        (EngineUtils.BackgroundLoadingPriority.Key key, _) =
            EngineUtils.BackgroundLoadingPriority.Push(loading, EngineUtils.BackgroundLoadingPriority.Mode.Replace);
        for (int i = 0; i < frames; i++)
        {
            AssetLoaderUpdater.Update();
            AssetLoaderUpdater.LateUpdate();
        }
        key.Dispose();
    }
}
