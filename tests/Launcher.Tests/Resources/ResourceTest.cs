/*
 * Gives the tests of bundle loading a clean device and the tools to build their input. The
 * constructor and Dispose both clear copies and preferences, since these outlive a test and would
 * change the next one. MakeBundle and MakeZip build files in memory, StartService brings up the
 * service with a test address, and StepUntil drives the host until a condition holds.
 */
using System;
using System.Diagnostics;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;

namespace Launcher.Tests.Resources;

/// <summary>A device without copies of bundles, and a folder whose name is hard to get right in an address.</summary>
public abstract class ResourceTest : IDisposable
{
    protected readonly HeadlessHost _host = TestHost.Get();
    protected readonly string _folder = Directory.CreateTempSubdirectory("bündel é ").FullName;

    protected ResourceTest()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        DefaultResources.ClearCache();
        LocalPrefs.DeleteAll();
    }

    public virtual void Dispose()
    {
        // The service goes first, so that it is no longer at work when its package is closed and
        // its copies are deleted.
        DefaultResources.Destroy();
        StreamingAssetsPackage.Close();
        EngineAPIWrapperBase.RuntimePrefsAPI.Remove("LAUNCHER_DOWNLOAD_FAILED");
        DefaultResources.ClearCache();
        LocalPrefs.DeleteAll();
        Directory.Delete(_folder, true);
        GC.SuppressFinalize(this);
    }

    /// <summary>A bundle with one text, as it lies on the server.</summary>
    protected static byte[] MakeBundle(string path, string text, int seed = 0)
    {
        var writer = new BundleWriter();
        writer.Add(new BundleEntry(path, nameof(TextAsset), path), Encoding.UTF8.GetBytes(text));
        byte[] container = writer.ToArray();
        // Hide gets the array itself and returns a bool, so the same array is used afterwards,
        // behind the pad made from the seed.
        Assert.True(StoredBundle.Hide(container));
        return [.. StoredBundle.MakePad(seed), .. container];
    }

    protected static byte[] MakeZip(params (string Name, byte[] Content)[] files)
    {
        var file = new MemoryStream();
        // The archive writes its directory when it is disposed, so ToArray has to wait for the end
        // of this block. The last argument keeps the memory stream open until then.
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create, true))
        {
            foreach ((string name, byte[] content) in files)
            {
                using Stream entry = zip.CreateEntry(name).Open();
                entry.Write(content);
            }
        }
        return file.ToArray();
    }

    /// <summary>The service as the boot component makes it, but with the bundles of a test server.</summary>
    internal static DefaultResources StartService(string downloadUrl)
    {
        var owner = new GameObject("resources");
        // The owner is inactive while the component is added, so the address is in place before
        // the component starts.
        owner.SetActive(false);
        var service = owner.AddComponent<DefaultResources>();
        service._downloadURL = downloadUrl;
        owner.SetActive(true);
        return service;
    }

    protected void StepUntil(Func<bool> isReached, double seconds = 0)
    {
        // The limit of 20 seconds is real time, while the argument moves the game's clock at each
        // step. The short sleep lets downloads on other threads get on.
        var watch = Stopwatch.StartNew();
        while (!isReached())
        {
            Assert.True(watch.Elapsed.TotalSeconds < 20, "It takes too long.");
            _host.Step(seconds);
            System.Threading.Thread.Sleep(1);
        }
    }

    /// <summary>
    /// The slash keeps "1.ab" from matching "d1.ab". Single throws when there is no such copy or
    /// more than one.
    /// </summary>
    protected static string CopyOf(string name) =>
        Directory.GetFiles(BundleCopies.GetROOT()).Single(file => file.EndsWith("/" + name, StringComparison.Ordinal));
}
