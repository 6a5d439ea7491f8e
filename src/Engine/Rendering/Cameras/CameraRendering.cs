using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Draws the enabled cameras, then the UI overlay.</summary>
static class CameraRendering
{
    static readonly List<Camera> s_order = [];
    static Camera[] s_announced = [];

    internal static void RenderAll()
    {
        DeviceMemory.FreeAbandoned();
        RenderTexture.TrimPool();
        if (EngineHost.Current is { IsPaused: true })
        {
            MeshQueue.Clear();
            return;
        }
        Sort();
        if (!CollectionsMarshal.AsSpan(s_order).SequenceEqual(s_announced)) s_announced = [.. s_order];
        RenderPipeline.BeginFrame(s_announced);
        // One whose texture was destroyed draws nothing.
        var first = Array.Find(s_announced, static camera => camera.targetTexture is null);
        if (first != null) ScenePicture.Begin();
        if (first == null || first.clearFlags >= CameraClearFlags.Depth) ClearWindow();
        foreach (var camera in s_announced)
            // An earlier camera's callbacks may have switched it off.
            if (camera.TakesPart) Guarded(camera);
            else if (ReferenceEquals(camera, first)) ClearWindow();
        MeshQueue.Clear();
        Guard.Run(ScenePicture.End);
        Guard.Run(UiOverlay.DrawCanvases);
    }

    /// <summary>Window pixels are undefined until something clears them.</summary>
    static void ClearWindow()
    {
        Graphics.Device.SetTarget(ScenePicture.Open(null));
        Graphics.Device.Clear(color: true, depth: true, Color.black, 1);
    }

    static void Guarded(Camera camera)
    {
        try
        {
            camera.Render();
        }
        catch (Exception failure)
        {
            Failures.ReportOnce(failure, camera, nameof(Camera.Render));
        }
    }

    /// <summary>By depth; equal ones stay in the order of their creation.</summary>
    internal static List<Camera> Sort()
    {
        s_order.Clear();
        foreach (var camera in Camera.Enabled)
        {
            int place = s_order.Count;
            while (place > 0 && s_order[place - 1].depth > camera.depth) place--;
            s_order.Insert(place, camera);
        }
        return s_order;
    }
}
