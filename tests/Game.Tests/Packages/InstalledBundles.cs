using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;

namespace Game.Tests.Packages;

/// <summary>The game's own content, as it is installed: nothing else is on the device, and there is no server.</summary>
class InstalledBundles : IDisposable
{
    internal InstalledBundles()
    {
        NativeCore.CoreLibrary.Register();
        Morvek.Pylonix.Setup.Initialize();
        ABMApi.Create();
        ABMApi.SetBundlePreloadTaskCallback(PatchLoader.OnBundlePreloadTask);
        Assert.True(ABMApi.LoadManifest("", false));
        Assert.True(PatchLoader.SetupPkgReader());
    }

    internal HeadlessHost Host { get; } = TestHost.Get();
    internal static string Folder => ProjectPath.writableStreamingAssets + "/AssetBundles";

    internal void Step(double seconds = 0.01)
    {
        ABMApi.Update();
        AssetLoader.TickAsyncLoading();
        Host.Step(seconds);
    }

    internal void StepUntil(Func<bool> isReached) => Assert.True(TestHost.PassUntil(isReached, Step));

    public virtual void Dispose()
    {
        // The next test begins with a new device.
        ABMApi.ClearBundleCachedFiles();
        Assert.Equal((true, false), (PatchLoader.ClosePkgReader(), PatchLoader.ClosePkgReader()));
        ABMApi.Close();
        // The tests that follow load what the engine finds by itself.
        BuildConfig._Pylonix_Enabled = false;
        AssetLoader.UnloadPylonixAPIs();
        if (Directory.Exists(ProjectPath.writableStreamingAssets)) Directory.Delete(ProjectPath.writableStreamingAssets, true);
    }
}
