/*
 * Tests that assets released with Resources.UnloadAsset come back when they are used again. Each
 * test builds a package with one picture, sound or mesh, loads the asset, releases it and looks at
 * the same object once more. Pictures are checked by drawing them and reading the window's pixels,
 * sounds by their samples, and meshes by the number the device input has.
 */
using System;

namespace Engine.Tests;

public sealed class FreedAssetTests : IDisposable
{
    static readonly Color32 s_red = new(255, 0, 0, 255), s_green = new(0, 255, 0, 255);

    readonly ContentFolder _content = new();
    readonly HeadlessHost _host = TestHost.Get();

    public void Dispose()
    {
        AssetBundle.UnloadAll(true);
        _content.Dispose();
    }

    [Fact]
    public void What_still_shows_a_picture_gets_it_back()
    {
        AssetBundle bundle = OpenWithPicture();
        var shown = bundle.LoadAsset<Sprite>("Resources/P.tga")!;
        Texture2D texture = shown.texture!;
        Assert.Equal((s_red, s_green), Seen(texture));

        Release();
        Assert.True(texture.IsFreed);
        // Asking for the freed texture brings its pixels back into the same object, so references
        // held elsewhere stay valid.
        Assert.Equal((s_red, s_green), Seen(shown.texture!));
        Assert.Same(texture, shown.texture);

        Release();
        // Loading the asset again also restores the texture, before anything has shown it.
        AssetBundleRequest ahead = bundle.LoadAssetAsync("Resources/P.tga");
        while (!ahead.isDone) _host.Step(0.01);
        Assert.False(texture.IsFreed);

        Release();
        // The texture is freed when its bundle goes, yet must still show its colours. With the
        // bundle gone, a further release leaves it in memory.
        bundle.Unload(false);
        Assert.Equal((s_red, s_green), Seen(texture));
        Release();
        Assert.False(texture.IsFreed);

        void Release()
        {
            Resources.UnloadAsset(texture);
            Resources.UnloadAsset(shown);
        }
    }

    [Fact]
    public void A_played_sound_goes_on_and_is_unpacked_anew_later()
    {
        _content.Write("Resources/S.wav", AudioTests.Wave(16, new byte[400]));
        var clip = _content.BuildAndOpen().LoadAsset<AudioClip>("Resources/S.wav")!;
        Load(clip);
        AudioSamples playing = clip.Samples!;
        Resources.UnloadAsset(clip);
        Assert.Equal(AudioLoadState.Unloaded, clip.loadState);
        // The clip counts as unloaded but still hands out the samples that are playing. Only the
        // next load has to unpack them again.
        Assert.Same(playing, clip.Samples);
        Load(clip);
        Assert.Equal(playing.Length, clip.Samples!.Length);
    }

    [Fact]
    public void A_mesh_is_sent_to_the_device_again()
    {
        _content.Write("Resources/M.obj", "v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n");
        var mesh = _content.BuildAndOpen().LoadAsset<Mesh>("Resources/M.obj")!;
        int before = mesh.RequireInput(null);
        Resources.UnloadAsset(mesh);
        // A different number shows that the mesh has new input on the device and does not point to
        // what was released.
        Assert.NotEqual(before, mesh.RequireInput(null));
        Assert.Equal(3, mesh.vertexCount);
    }

    AssetBundle OpenWithPicture()
    {
        _content.WritePicture("Resources/P.tga", 2, s_red, s_green);
        _content.Write("Resources/P.tga.import", """{"id": "p", "sprites": [{}], "mips": false}""");
        return _content.BuildAndOpen();
    }

    static void Load(AudioClip clip)
    {
        clip.LoadData();
        // Loading finishes without the host being stepped, so this waits for the state to change
        // and fails after a minute instead of hanging.
        Assert.True(System.Threading.SpinWait.SpinUntil(() => clip.loadState == AudioLoadState.Loaded, 60_000));
    }

    static (Color32, Color32) Seen(Texture texture)
    {
        var pixels = new Color32[2];
        // The picture is two pixels wide and is stretched over the window, so the leftmost window
        // pixel shows its first colour and the rightmost its second.
        Graphics.Device.Copy(texture.DeviceId, 0);
        Vector2Int size = Graphics.Device.WindowSize;
        Graphics.Device.ReadPixels(0, new RectInt(0, 0, 1, 1), pixels.AsSpan(0, 1));
        Graphics.Device.ReadPixels(0, new RectInt(size.x - 1, 0, 1, 1), pixels.AsSpan(1));
        return (pixels[0], pixels[1]);
    }
}
