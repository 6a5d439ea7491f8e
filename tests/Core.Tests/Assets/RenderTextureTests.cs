/*
 * Checks how many bytes of texture memory render textures are charged with, from their making
 * until they are really freed. The constructor catches the late update action that is registered,
 * and the test calls it by hand after each host step to let the pool age. The records manager is a
 * shared instance, so each test creates it and destroys it again.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace Morvek.Tests.Assets;

public sealed class RenderTextureTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    Action? _lateUpdate;

    public RenderTextureTests()
    {
        // The register answers true only if it was given an action, which is kept for the test to
        // call.
        EngineUtils.SetGlobalLateUpdateRegister([(action, _) => (_lateUpdate = action) != null, static (_, _) => true]);
        AssetMemoryRecordsManager.Create();
    }

    public void Dispose()
    {
        AssetMemoryRecordsManager.Destroy();
        EngineUtils.SetGlobalLateUpdateRegister(null);
    }

    static long Charged => AssetMemoryRecordsManager.sharedInstance!.GetTotalSize(AssetType.Texture);

    [Fact]
    public void Render_textures_are_charged_as_long_as_they_exist()
    {
        var made = new TraceableRenderTexture(256, 256, 0, RenderTextureFormat.ARGB32) { name = "Mirror" };
        Assert.Equal(256 * 256 * 4, Charged);
        made.useMipMap = true;
        // The mip levels add up to 65536 + 16384 + 4096 + 1024 + 256 + 64 + 16 + 4 + 1 = 87381
        // pixels of 4 bytes.
        Assert.Equal(87381 * 4, Charged);
        Assert.Contains(TraceableRenderTexture.Describe(),
            static line => line.StartsWith("Mirror") && line.Contains($"{nameof(Render_textures_are_charged_as_long_as_they_exist)} (RenderTextureTests.cs:"));
        ((TraceableRenderTexture)made.raw!).Dispose();
        Assert.Equal(87381 * 4, Charged);
        made.Dispose();
        Assert.Equal(0, Charged);

        // One that was handed back is the pool's, until that lets go of it.
        for (int i = 0; i < 2; i++)
        {
            using TraceableRenderTexture borrowed = TraceableRenderTexture.GetTemporary(4, 4, 16, RenderTextureFormat.ARGB32);
            // 16 pixels take 64 bytes of colour and, at 16 bits of depth, 32 more. The second
            // round still shows 96, so the pooled texture was used again.
            Assert.Equal(96, Charged);
        }
        Assert.Equal(96, Charged);
        for (int i = 0; i < 30; i++)
        {
            _host.Step(0.02);
            _lateUpdate!();
        }
        Assert.Equal((0, 0), (Charged, TraceableRenderTexture.Describe().Count()));
    }
}
