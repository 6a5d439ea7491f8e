using System;
using System.Collections.Generic;

namespace Engine;

public enum CanvasRenderMode { Overlay = 0, Camera = 1, World = 2 }

/// <summary>Draws the graphics below it: over the finished picture, in front of one camera, or as a thing in the world.</summary>
[Requires(typeof(RectTransform), typeof(CanvasRenderer))]
public sealed class Canvas : Behaviour
{
    internal static readonly List<Canvas> Enabled = [];

    /// <summary>For this window and larger ones the game's overlays are made. In a smaller one they are drawn smaller, so that all of them fits.</summary>
    public static Vector2 smallestWindow { get; set => field = value.Or(field); }

    public CanvasRenderMode renderMode { get; set; }
    /// <summary>Of the mode <see cref="CanvasRenderMode.Camera"/>; without one the canvas lies over the finished picture.</summary>
    public Camera? worldCamera { get; set; }
    public float planeDistance { get; set => field = value.Or(field); } = 100;
    /// <summary>Those with a higher one lie above. A canvas inside another one is drawn with that one, in its place of the tree.</summary>
    public int sortingOrder { get => Renderer.sortingOrder; set => Renderer.sortingOrder = value; }
    public int sortingLayerID { get => Renderer.sortingLayerID; set => Renderer.sortingLayerID = value; }

    /// <summary>The canvas around this one decides how both are drawn.</summary>
    public Canvas rootCanvas => transform.parent is { } above && above.GetComponentInParent<Canvas>() is { } canvas ? canvas.rootCanvas : this;

    public bool isOverlay =>
        rootCanvas is { renderMode: not CanvasRenderMode.World } root && (root.renderMode == CanvasRenderMode.Overlay || root.worldCamera == null);

    /// <summary>The next one above in the tree that is switched on: it draws this one too.</summary>
    internal Canvas? Around
    {
        get
        {
            for (Transform? at = transform.parent; at is not null; at = at.parent)
            {
                if (at.gameObject.GetComponent<Canvas>() is { TakesPart: true } canvas) return canvas;
            }
            return null;
        }
    }

    /// <summary>Pixels per unit in a window that is large enough; letters are drawn for them. Only canvases of the window follow its screen.</summary>
    internal float Density =>
        rootCanvas is { renderMode: not CanvasRenderMode.World } root && (root.isOverlay || root.worldCamera!.targetTexture == null) ? Screen.scale : 1;

    internal CanvasRenderer Renderer => GetComponent<CanvasRenderer>()!;

    internal override void EngineEnable()
    {
        Enabled.Add(this);
        GraphicRegistry.MarkChanged();
        Fit(true);
    }

    /// <summary>Above all others of the same order, as if it had been switched on only now.</summary>
    internal void MoveToFront()
    {
        if (Enabled.Remove(this)) Enabled.Add(this);
    }

    internal override void EngineDisable()
    {
        Enabled.Remove(this);
        GraphicRegistry.MarkChanged();
    }

    /// <summary>Brings the canvas to the size and place of what it fills.</summary>
    /// <param name="refresh">Places everything on the canvas anew, also when it keeps its size.</param>
    internal void Fit(bool refresh)
    {
        var place = (RectTransform)transform;
        if (ReferenceEquals(rootCanvas, this) && renderMode != CanvasRenderMode.World) Fill(place);
        if (refresh) place.Follow();
    }

    /// <summary>
    /// Fills the window's safe area, or the view of the camera. An odd size is rounded up, so that the middle lies between two pixels as the edges do:
    /// texts and pictures that stand there would be blurred.
    /// </summary>
    void Fill(RectTransform place)
    {
        Camera? camera = isOverlay ? null : worldCamera;
        Rect area = camera is null ? Screen.safeArea : new Rect(0, 0, camera.pixelWidth, camera.pixelHeight);
        var size = new Vector2Int((int)area.width, (int)area.height);
        // A window may have no size for a while. No scale leads back from there: the canvas waits as it is.
        if (size.x <= 0 || size.y <= 0) return;
        var even = new Vector2(size.x + size.x % 2, size.y + size.y % 2);
        float scale = camera is null ? ScaleFor(even) : Density;
        if (place.sizeDelta != even / scale) place.sizeDelta = even / scale;
        if (camera is null) Put(place, area.position + even / 2, Quaternion.identity, scale);
        else FitInto(camera, place, even / 2, scale);
    }

    static float ScaleFor(Vector2 window) =>
        Math.Min(Screen.scale, Math.Min(window.x / Math.Max(smallestWindow.x, 1), window.y / Math.Max(smallestWindow.y, 1)));

    /// <summary>A rectangle of an overlay that fills the safe area, made larger so that it fills the window.</summary>
    internal static Rect FillMargins(Rect place)
    {
        Rect safe = Screen.safeArea;
        float scale = ScaleFor(safe.size);
        Vector2 more = new Vector2(Screen.width, Screen.height) - safe.size;
        return new Rect(place.position - safe.position / scale, place.size + more / scale);
    }

    /// <param name="middle">In the camera's pixels.</param>
    void FitInto(Camera camera, RectTransform place, Vector2 middle, float scale)
    {
        Vector3 At(float y) => camera.ScreenToWorldPoint(new Vector3(middle.x, y, planeDistance));
        Put(place, At(middle.y), camera.transform.rotation, (At(middle.y * 2) - At(0)).magnitude / (middle.y * 2) * scale);
    }

    static void Put(RectTransform place, Vector3 position, Quaternion rotation, float scale)
    {
        if (place.position != position) place.position = position;
        if (place.rotation != rotation) place.rotation = rotation;
        if (place.localScale.x != scale) place.localScale = Vector3.one * scale;
    }
}
