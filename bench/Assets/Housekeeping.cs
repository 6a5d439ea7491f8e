using BenchmarkDotNet.Attributes;
using Morvek.Core;
using PlumeGame;

namespace Bench;

/// <summary>What the asset system takes of a frame in which nothing is loaded. No sweep is put off.</summary>
[HideColumns("Error", "StdDev", "Median", "Job")]
public class Housekeeping
{
    public Housekeeping()
    {
        TestHost.Get();
        Morvek.Pylonix.Setup.Initialize();
        AssetManager.Create();
        ABMApi.Create();
    }

    [Benchmark(Description = "a resting frame")]
    public void Frame()
    {
        AssetLoaderUpdater.Update();
        AssetLoaderUpdater.LateUpdate();
    }
}
