using System;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>On a camera: tells others when it draws.</summary>
public class CameraCallbackProxy : CachedBehaviour, ICameraRelay
{
    [NotStored] Camera? m_camera;
    [NotStored] BetterEvent<CameraCallbackProxy> m_onPreCull, m_onPreRender, m_onPostRender;

    public event Action<CameraCallbackProxy> onPreCull { add => m_onPreCull += value; remove => m_onPreCull -= value; }
    public event Action<CameraCallbackProxy> onPreRender { add => m_onPreRender += value; remove => m_onPreRender -= value; }
    public event Action<CameraCallbackProxy> onPostRender { add => m_onPostRender += value; remove => m_onPostRender -= value; }

    event Action<ICameraRelay> ICameraRelay.onBegin { add => m_onPreCull += value; remove => m_onPreCull -= value; }
    event Action<ICameraRelay> ICameraRelay.onEnd { add => m_onPostRender += value; remove => m_onPostRender -= value; }

    /// <summary>Made when the object has none.</summary>
    public Camera camera => m_camera != null ? m_camera : m_camera = EngineUtils.RequireComponent<Camera>(gameObject)!;

    protected override void OnFinish()
    {
        m_onPreCull.Reset();
        m_onPreRender.Reset();
        m_onPostRender.Reset();
    }

    void OnPreCull() => m_onPreCull.Invoke(this);
    void OnPreRender() => m_onPreRender.Invoke(this);
    void OnPostRender() => m_onPostRender.Invoke(this);
}

/// <summary>Lets others change the picture of a camera. A listener must fill the destination.</summary>
public sealed class CameraRenderImageProxy : CameraCallbackProxy
{
    [NotStored] BetterEvent<CameraCallbackProxy, RenderTexture, RenderTexture> m_onRenderImage;

    public event Action<CameraCallbackProxy, RenderTexture, RenderTexture> onRenderImage { add => m_onRenderImage += value; remove => m_onRenderImage -= value; }

    protected override void OnFinish()
    {
        base.OnFinish();
        m_onRenderImage.Reset();
    }

    void OnRenderImage(RenderTexture source, RenderTexture destination)
    {
        if (m_onRenderImage) m_onRenderImage.Invoke(this, source, destination);
        else Graphics.Blit(source, destination);
    }
}
