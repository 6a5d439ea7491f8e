/*
 * Does nothing on preloading and release calls, and answers false to each question about downloads
 * and packaged bundles.
 */
namespace Launcher;
public sealed partial class DefaultResources
{
    public void FinishPreloading() { }
    public void ReleasePreloaders() { }
    public void ReleaseNetworkBundles() { }
    public bool IsExpasionPackageDownloading() => false;
    bool IsHeldByFailedDownloads() => false;
}
static class StreamingAssetsPackage { internal static bool containsAssetBundle => false; }
