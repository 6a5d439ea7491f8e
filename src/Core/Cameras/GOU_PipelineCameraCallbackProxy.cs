using System;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>Tells when any camera draws, as a render pipeline tells it.</summary>
public sealed class GOU_PipelineCameraCallbackProxy : CachedBehaviour, ICameraRelay
{
    [NotStored] Camera? m_camera;
    [NotStored] BetterEvent<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> m_onBeginCameraRendering, m_onEndCameraRendering;
    /// <summary>For its own camera only.</summary>
    [NotStored] BetterEvent<ICameraRelay> m_onBegin, m_onEnd;

    public event Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onBeginCameraRendering { add => m_onBeginCameraRendering += value; remove => m_onBeginCameraRendering -= value; }
    public event Action<GOU_PipelineCameraCallbackProxy, RenderContext, Camera> onEndCameraRendering { add => m_onEndCameraRendering += value; remove => m_onEndCameraRendering -= value; }

    event Action<ICameraRelay> ICameraRelay.onBegin { add => m_onBegin += value; remove => m_onBegin -= value; }
    event Action<ICameraRelay> ICameraRelay.onEnd { add => m_onEnd += value; remove => m_onEnd -= value; }

    /// <summary>Made when the object has none.</summary>
    public Camera camera => m_camera != null ? m_camera : m_camera = EngineUtils.RequireComponent<Camera>(gameObject)!;

    protected override void OnAwake()
    {
        RenderPipeline.beginCameraRendering += Begin;
        RenderPipeline.endCameraRendering += End;
    }

    protected override void OnFinish()
    {
        RenderPipeline.beginCameraRendering -= Begin;
        RenderPipeline.endCameraRendering -= End;
        m_onBeginCameraRendering.Reset();
        m_onEndCameraRendering.Reset();
        m_onBegin.Reset();
        m_onEnd.Reset();
    }

    void Begin(RenderContext context, Camera drawn)
    {
        m_onBeginCameraRendering.Invoke(this, context, drawn);
        if (drawn.gameObject == gameObject) m_onBegin.Invoke(this);
    }

    void End(RenderContext context, Camera drawn)
    {
        m_onEndCameraRendering.Invoke(this, context, drawn);
        if (drawn.gameObject == gameObject) m_onEnd.Invoke(this);
    }
}
