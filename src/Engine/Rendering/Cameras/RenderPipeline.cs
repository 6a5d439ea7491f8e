using System;

namespace Engine;

/// <summary>Passed to the listeners of <see cref="RenderPipeline"/>; the built-in pipeline has nothing to hand out.</summary>
public readonly struct RenderContext;

public abstract class RenderPipelineAsset : DataAsset;

public static class RenderPipeline
{
    /// <summary>Always null: there is only the built-in pipeline.</summary>
    public static RenderPipelineAsset? current => null;

    /// <summary>Once per frame, with all cameras that will draw, in order.</summary>
    public static event Action<RenderContext, Camera[]>? beginFrameRendering;
    public static event Action<RenderContext, Camera>? beginCameraRendering;
    public static event Action<RenderContext, Camera>? endCameraRendering;

    internal static void BeginFrame(Camera[] cameras) => Listeners.Call(beginFrameRendering, default, cameras);
    internal static void BeginCamera(Camera camera) => Listeners.Call(beginCameraRendering, default, camera);
    internal static void EndCamera(Camera camera) => Listeners.Call(endCameraRendering, default, camera);
}
