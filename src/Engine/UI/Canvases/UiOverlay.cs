using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Draws over the finished picture, in pixels from the window's bottom left.</summary>
static class UiOverlay
{
    /// <summary>How far from the window's plane things can be turned.</summary>
    internal const float Depth = 10000;
    /// <summary>The share of all depths that overlays take, right before the eye: they lie over the picture without its depths being cleared.</summary>
    const float DepthShare = 1e-4f;

    static readonly List<Canvas> s_canvases = [];
    static readonly Action<GeometryWriter> s_writeCanvases = WriteCanvases;

    internal static void DrawCanvases()
    {
        CanvasOrder.FindOverlays(s_canvases);
        if (s_canvases.Count > 0) Draw(s_writeCanvases);
    }

    internal static void Draw(Action<GeometryWriter> write)
    {
        Picture picture = Picture.Take();
        try
        {
            Vector2Int size = Graphics.Device.WindowSize;
            var projection = Matrix4x4.Ortho(0, size.x, 0, size.y, -Depth, Depth);
            (projection.m22, projection.m23) = (projection.m22 * DepthShare, (projection.m23 + 1) * DepthShare - 1);
            picture.SetView(Matrix4x4.identity, projection, Vector3.zero, null);
            write(picture.Writer);
            picture.Build();
            picture.Draw();
        }
        finally
        {
            picture.Return();
        }
    }

    static void WriteCanvases(GeometryWriter writer)
    {
        foreach (Canvas canvas in s_canvases)
        {
            writer.Open(new VisibleRenderer { Renderer = canvas.Renderer, Matrix = Matrix4x4.identity });
            canvas.Renderer.WriteGeometry(null, writer);
            writer.Finish();
        }
    }
}
