/*
 * Passes the engine's OnPreCull, OnPreRender and OnPostRender messages on to subscribers, with the
 * component itself as the argument. The onBegin and onEnd of ICameraRelay share the storage of the
 * pre-cull and post-render events, so code that knows just the interface hears the same calls. The
 * derived class adds the image step, in which subscribers take over the copy from source to
 * destination.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>On a camera: tells others when it draws.</summary>
public class CameraCallbackProxy : CachedBehaviour, ICameraRelay
{
    Camera? _camera;
    BetterEvent<CameraCallbackProxy> _onPreCull, _onPreRender, _onPostRender;

    public event Action<CameraCallbackProxy> onPreCull { add => _onPreCull += value; remove => _onPreCull -= value; }
    public event Action<CameraCallbackProxy> onPreRender { add => _onPreRender += value; remove => _onPreRender -= value; }
    public event Action<CameraCallbackProxy> onPostRender { add => _onPostRender += value; remove => _onPostRender -= value; }

    /// <summary>
    /// Action is contravariant, so a handler for any ICameraRelay fits this event without a
    /// wrapper, and add and remove get the very same delegate.
    /// </summary>
    event Action<ICameraRelay> ICameraRelay.onBegin { add => _onPreCull += value; remove => _onPreCull -= value; }
    event Action<ICameraRelay> ICameraRelay.onEnd { add => _onPostRender += value; remove => _onPostRender -= value; }

    /// <summary>Made when the object has none.</summary>
    public Camera camera => _camera != null ? _camera : _camera = EngineUtils.RequireComponent<Camera>(gameObject)!;

    protected override void OnFinish()
    {
        _onPreCull.Reset();
        _onPreRender.Reset();
        _onPostRender.Reset();
    }

    void OnPreCull() => _onPreCull.Invoke(this);
    void OnPreRender() => _onPreRender.Invoke(this);
    void OnPostRender() => _onPostRender.Invoke(this);
}

/// <summary>Lets others change the picture of a camera. A listener must fill the destination.</summary>
public sealed class CameraRenderImageProxy : CameraCallbackProxy
{
    BetterEvent<CameraCallbackProxy, RenderTexture, RenderTexture> _onRenderImage;

    public event Action<CameraCallbackProxy, RenderTexture, RenderTexture> onRenderImage { add => _onRenderImage += value; remove => _onRenderImage -= value; }

    protected override void OnFinish()
    {
        // The base drops the listeners of the three draw events; without this call they would
        // stay.
        base.OnFinish();
        _onRenderImage.Reset();
    }

    void OnRenderImage(RenderTexture source, RenderTexture destination)
    {
        // With no listener nobody else fills the destination, so the source goes over unchanged.
        if (_onRenderImage) _onRenderImage.Invoke(this, source, destination);
        else Graphics.Blit(source, destination);
    }
}
