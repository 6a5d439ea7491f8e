using System;
using System.Collections.Generic;

namespace Engine;

public enum CanvasRenderMode { Overlay = 0, Camera = 1, World = 2 }

/// <summary>Draws the graphics below it: over the finished picture, in front of one camera, or as a thing in the world.</summary>
[Requires(typeof(RectTransform), typeof(CanvasRenderer))]
public sealed partial class Canvas : Behaviour
{
    internal static readonly List<Canvas> Enabled = [];

    public CanvasRenderMode renderMode { get; set; }
    /// <summary>Of the mode <see cref="CanvasRenderMode.Camera"/>; without one the canvas lies over the finished picture.</summary>
    public Camera? worldCamera { get; set; }
    public float planeDistance { get; set; } = 100;
    public int sortingOrder { get => Renderer.sortingOrder; set => Renderer.sortingOrder = value; }
    public int sortingLayerID { get => Renderer.sortingLayerID; set => Renderer.sortingLayerID = value; }

    /// <summary>The canvas around this one decides how both are drawn.</summary>
    public Canvas rootCanvas => transform.parent is { } above && above.GetComponentInParent<Canvas>() is { } canvas ? canvas.rootCanvas : this;

    public bool isOverlay => rootCanvas is var root && (root.renderMode == CanvasRenderMode.Overlay || (root.renderMode == CanvasRenderMode.Camera && root.worldCamera == null));

    internal CanvasRenderer Renderer => GetComponent<CanvasRenderer>()!;

    internal override void EngineEnable()
    {
        Enabled.Add(this);
        GraphicRegistry.MarkChanged();
        Fit(true);
    }

    internal override void EngineDisable()
    {
        Enabled.Remove(this);
        GraphicRegistry.MarkChanged();
    }

    /// <summary>Fills the window, or the view of the camera.</summary>
    internal void Fit(bool refresh)
    {
        var place = (RectTransform)transform;
        if (!ReferenceEquals(rootCanvas, this) || renderMode == CanvasRenderMode.World)
        {
            if (refresh) place.Follow();
            return;
        }
        var size = new Vector2(Screen.width, Screen.height);
        if (place.sizeDelta != size) place.sizeDelta = size;
        if (isOverlay) Put(place, new Vector3(size.x / 2, size.y / 2, 0), Quaternion.identity, 1);
        else FitInto(worldCamera!, place, size);
        if (refresh) place.Follow();
    }

    void FitInto(Camera camera, RectTransform place, Vector2 size)
    {
        Transform view = camera.transform;
        float height = camera.orthographic ? camera.orthographicSize * 2 : 2 * planeDistance * MathF.Tan(camera.fieldOfView * MathF.PI / 360);
        Put(place, view.position + view.forward * planeDistance, view.rotation, height / size.y);
    }

    static void Put(RectTransform place, Vector3 position, Quaternion rotation, float scale)
    {
        if (place.position != position) place.position = position;
        if (place.rotation != rotation) place.rotation = rotation;
        if (place.localScale.x != scale) place.localScale = Vector3.one * scale;
    }
}
