/*
 * Listens to the render pipeline's begin and end events from OnAwake until OnFinish and passes
 * each on in two ways. The events that carry a context and a camera are raised for whichever
 * camera the pipeline reports. The pair behind ICameraRelay follows, and just when the reported
 * camera sits on this same object.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>Tells when any camera draws, as a render pipeline tells it.</summary>
public sealed class GOU_PipelineCameraCallbackProxy : CachedBehaviour, ICameraRelay
{
    Camera? _camera;
    BetterEvent<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> _onBeginCameraRendering, _onEndCameraRendering;
    /// <summary>Raised for the camera of this object only.</summary>
    BetterEvent<ICameraRelay> _onBegin, _onEnd;

    public event Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onBeginCameraRendering
    {
        add => _onBeginCameraRendering += value;
        remove => _onBeginCameraRendering -= value;
    }
    public event Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onEndCameraRendering
    {
        add => _onEndCameraRendering += value;
        remove => _onEndCameraRendering -= value;
    }

    event Action<ICameraRelay> ICameraRelay.onBegin { add => _onBegin += value; remove => _onBegin -= value; }
    event Action<ICameraRelay> ICameraRelay.onEnd { add => _onEnd += value; remove => _onEnd -= value; }

    /// <summary>Made when the object has none.</summary>
    public Camera camera => _camera != null ? _camera : _camera = EngineUtils.RequireComponent<Camera>(gameObject)!;

    protected override void OnAwake()
    {
        RenderPipeline.beginCameraRendering += Begin;
        RenderPipeline.endCameraRendering += End;
    }

    protected override void OnFinish()
    {
        // The pipeline's events hold a reference to this component, so without these two lines
        // they would go on calling Begin and End after its end.
        RenderPipeline.beginCameraRendering -= Begin;
        RenderPipeline.endCameraRendering -= End;
        _onBeginCameraRendering.Reset();
        _onEndCameraRendering.Reset();
        _onBegin.Reset();
        _onEnd.Reset();
    }

    void Begin(RenderContext context, Camera drawn)
    {
        _onBeginCameraRendering.Invoke(this, context, drawn);
        // Compares objects instead of asking the camera property, which would add a camera to an
        // object that has none.
        if (drawn.gameObject == gameObject) _onBegin.Invoke(this);
    }

    void End(RenderContext context, Camera drawn)
    {
        _onEndCameraRendering.Invoke(this, context, drawn);
        if (drawn.gameObject == gameObject) _onEnd.Invoke(this);
    }
}
