using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Files;

public class DecompressionTests
{
    [Fact]
    public void AHiddenBundleIsOpenedFromAPlainCopyThatIsMadeOnce()
    {
        using BundleStage stage = new BundleStage().Add("10").Open();
        stage.WriteFile("10", isHidden: true);
        int calls = 0;
        Decompression.Decoder = (ref string input, ref string output, ref int size, ref int _, ref nint _, ref nint _) =>
        {
            calls++;
            byte[] file = File.ReadAllBytes(input);
            Span<byte> container = file.AsSpan(StoredBundle.FindStart(file));
            StoredBundle.Reveal(container);
            File.WriteAllBytes(output, container);
            size = container.Length;
            return 0;
        };
        try
        {
            for (int i = 0; i < 2; i++)
            {
                Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
                Manager.Close();
            }
            Assert.Equal(1, calls);
            Assert.Equal([AssetBundleCache.ROOT + "/10.ab"], Directory.GetFiles(AssetBundleCache.ROOT));

            // A copy that is damaged is made anew at the next load.
            File.WriteAllText(AssetBundleCache.ROOT + "/10.ab", new string('x', 100));
            Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
            Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
        }
        finally
        {
            Decompression.Decoder = null;
        }
    }

    [Fact]
    public void WithoutADecoderAHiddenBundleIsRefused()
    {
        using var log = new LogNotes();
        using BundleStage stage = new BundleStage().Add("10").Open();
        stage.WriteFile("10", isHidden: true);
        Assert.True(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None).IsNull());
        Assert.NotEqual(0, log.Count("NativeDecompressBundle decode failed!"));
    }

    [Fact]
    public void SomebodyMayBringTheFileInTheMomentItIsNeeded()
    {
        using BundleStage stage = new BundleStage().Add("10", withFile: false).Open();
        AssetBundleCache.SetBundlePreloadTaskCallback((_, path, _) =>
        {
            stage.WriteFile("10");
            return path;
        });
        Assert.Equal("text of 10", Read(ABMApi.Load("Assets/10.txt", null, AssetLoadFlag.None)));
        AssetBundleCache.SetBundlePreloadTaskCallback(null);
    }

    [Fact]
    public void TheOldestCopyThatNobodyUsesGoesFirst()
    {
        using BundleStage stage = new BundleStage().Open();
        Directory.CreateDirectory(AssetBundleCache.ROOT);
        BundleFileCache.maxFileSizeInTotal = 100;
        BundleSource a = Copy("a"), b = Copy("b"), c = Copy("c");
        foreach (BundleSource copy in (BundleSource[])[a, b])
        {
            BundleFileCache.OnOpened(copy, false);
            BundleFileCache.OnClosed(copy);
        }
        BundleFileCache.LockFile(b.path);
        BundleFileCache.OnOpened(c, false);
        Assert.Equal((false, true, true), (File.Exists(a.path), File.Exists(b.path), File.Exists(c.path)));
        Assert.Equal(80, BundleFileCache.curFileSizeInTotal);
        BundleFileCache.OnClosed(c);
        BundleFileCache.UnlockFile(b.path);
        BundleFileCache.maxFileSizeInTotal = 0;
    }

    static BundleSource Copy(string name)
    {
        string path = $"{AssetBundleCache.ROOT}/{name}.ab";
        File.WriteAllBytes(path, new byte[40]);
        return new BundleSource(path, BundleSource.Place.Copy, 40, 0);
    }
}
