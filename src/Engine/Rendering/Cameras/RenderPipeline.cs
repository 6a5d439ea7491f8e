using System;

namespace Engine;

/// <summary>Passed to the listeners of <see cref="RenderPipeline"/>; the built-in pipeline has nothing to hand out.</summary>
public readonly struct RenderContext;

public abstract class RenderPipelineAsset : DataAsset;

public static class RenderPipeline
{
    /// <summary>Always null: there is only the built-in pipeline.</summary>
    public static RenderPipelineAsset? current => null;

    public static event Action<RenderContext, Camera[]>? beginFrameRendering;
    public static event Action<RenderContext, Camera>? beginCameraRendering;
    public static event Action<RenderContext, Camera>? endCameraRendering;

    internal static void RaiseBeginFrame(Camera[] cameras) => beginFrameRendering?.Invoke(default, cameras);
    internal static void RaiseBeginCamera(Camera camera) => beginCameraRendering?.Invoke(default, camera);
    internal static void RaiseEndCamera(Camera camera) => endCameraRendering?.Invoke(default, camera);
}
