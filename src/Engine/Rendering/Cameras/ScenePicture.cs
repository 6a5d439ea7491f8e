using System;

namespace Engine;

/// <summary>
/// What the cameras of the window draw into, in the size and with the samples that the quality wants. Everything without a target of its own goes there until
/// the last camera is done; then it fills the window, and the interface is drawn over it in full size.
/// </summary>
static class ScenePicture
{
    const int DepthBits = 24;

    static RenderTexture? s_picture;
    static Material? s_softEdges;

    /// <summary>Where to draw what has this target; null is the window itself.</summary>
    internal static RenderTexture? Behind(RenderTexture? target) => target != null ? target : s_picture;

    internal static Vector2Int SizeOf(RenderTexture? target) =>
        Behind(target) is { } picture ? new Vector2Int(picture.width, picture.height) : Graphics.Device.WindowSize;

    /// <summary>
    /// For each pixel (multisampling). A processor that draws takes as long for every sample as for a whole picture: there post-processing softens the edges.
    /// </summary>
    internal static int Samples => Graphics.Device.HasCard ? QualitySettings.antiAliasing : 1;

    /// <summary>The device's number of it, for drawing into.</summary>
    internal static int Open(RenderTexture? target)
    {
        if (Behind(target) is not { } picture) return 0;
        int id = picture.RequireTarget();
        picture.MarkDrawn();
        return id;
    }

    internal static void Begin()
    {
        // Debug shapes are drawn after the interface, and things of the scene hide them: all need the window's depths.
        if (Graphics.Device is HeadlessGraphicsDevice || DebugDraw.enabled) return;
        var (window, scale) = (Graphics.Device.WindowSize, QualitySettings.sceneScale);
        // What has to be quick costs no more on a screen with many small pixels than on another one.
        if (scale < 1 || !Graphics.Device.HasCard) scale /= Screen.scale;
        if (scale == 1 && QualitySettings.antiAliasing == 1) return;
        s_picture = RenderTexture.GetTemporary(Scale(window.x), Scale(window.y), DepthBits, antiAliasing: Samples);
        int Scale(int length) => Math.Max(1, (int)MathF.Ceiling(length * scale));
    }

    internal static void End()
    {
        if (s_picture is not { } picture) return;
        s_picture = null;
        // The interface lies before all depths, but those of the window are undefined.
        Graphics.Device.SetTarget(0);
        Graphics.Device.Clear(color: false, depth: true, default, 1);
        if (QualitySettings.antiAliasing > 1 && picture.antiAliasing == 1) ShowSoftened(picture);
        else Graphics.Blit(picture, null);
        RenderTexture.ReleaseTemporary(picture);
    }

    /// <summary>Edges have their steps in the picture's own pixels, so it is made larger afterwards.</summary>
    static void ShowSoftened(RenderTexture picture)
    {
        if (s_softEdges == null) s_softEdges = DefaultMaterials.Make("Fernhollow/Postprocess/SoftEdges");
        picture.filterMode = FilterMode.Point;
        if (new Vector2Int(picture.width, picture.height) == Graphics.Device.WindowSize)
        {
            Graphics.Blit(picture, null, s_softEdges);
            return;
        }
        RenderTexture softened = RenderTexture.GetTemporary(picture.width, picture.height);
        Graphics.Blit(picture, softened, s_softEdges);
        Graphics.Blit(softened, null);
        RenderTexture.ReleaseTemporary(softened);
    }
}
