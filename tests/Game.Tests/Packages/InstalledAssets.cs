using Morvek.Core;

namespace Game.Tests.Packages;

/// <summary>The installed bundles, with the managers and pools through which the game gets assets, instances and effects out of them.</summary>
sealed class InstalledAssets : InstalledBundles
{
    internal InstalledAssets()
    {
        PlumeGame.AOT.Setup.InitCoreLib();
        GameObjectPool.Create();
        AssetManager.Create();
        VFXManager.Create();
    }

    public override void Dispose()
    {
        VFXManager.Destroy();
        GameObjectPool.CleanBeforeDestroy();
        GameObjectPool.Destroy();
        VFXParticleSystemPool.Destroy();
        AssetManager.sharedInstance!.Clear();
        base.Dispose();
    }
}
