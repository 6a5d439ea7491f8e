using System;
using Engine;
using Morvek.Gfx;
using ZUVovadar;

namespace PlumeGame;

/// <summary>
/// The still water of a place mirrors what stands around it. A second camera looks from below the water at trees, hero and sky, before each picture of the main
/// one; the water's material finds what it saw in a global texture.
/// </summary>
sealed class Mirror : Behaviour
{
    /// <summary>The size of the mirrored picture, as a share of the window's: ripples hide finer details.</summary>
    const float Sharpness = 0.5f;
    const int DepthBits = 24;
    /// <summary>What stands in the water is cut a little below its level, so that no gap shows.</summary>
    const float Overlap = 0.04f;

    static readonly string[] s_reflected = ["Trees", "Reeds", "Landing", "SignPost"];
    static readonly int s_picture = Shader.PropertyToID("_MirrorPicture"), s_hidesOutlines = Shader.PropertyToID("_HidesOutlines");

    Camera _viewer = null!, _camera = null!;
    GOU_VisualPlane _water = null!;
    RenderTexture? _picture;
    bool _isOn;

    /// <summary>Null for a place without water.</summary>
    internal static Mirror? Find(Transform place)
    {
        if (place.GetComponentInChildren<GOU_VisualPlane>() is not { } water) return null;
        int layer = UserLayers.GraphicFeatureLayerToEngine(UserLayers.GraphicFeatureLayerMask.Reflectable);
        foreach (string name in s_reflected)
        {
            if (place.Find(name) is not { } things) continue;
            foreach (Renderer renderer in things.GetComponentsInChildren<Renderer>()) renderer.gameObject.layer = layer;
        }
        Mirror mirror = new GameObject("Mirror").AddComponent<Mirror>();
        mirror.transform.SetParent(place, false);
        mirror._water = water;
        mirror._viewer = Camera.main!;
        mirror._camera = mirror.gameObject.AddComponent<Camera>();
        mirror._camera.enabled = false;
        mirror._camera.cullingMask = 1 << layer | LayerMask.GetMask("Unit");
        mirror.Refresh();
        return mirror;
    }

    void OnEnable()
    {
        PictureSettings.Changed += Refresh;
        Camera.onPreCull += Draw;
    }

    void OnDisable()
    {
        PictureSettings.Changed -= Refresh;
        Camera.onPreCull -= Draw;
        Forget();
    }

    void Refresh()
    {
        _isOn = PictureSettings.Quality > PictureQuality.Low;
        foreach (SceneObjectCache scene in SceneObjectCache.sharedInstances) scene.ActivePlanarReflectors(_isOn);
        if (!_isOn) Forget();
    }

    void Draw(Camera viewer)
    {
        if (viewer != _viewer || !_isOn) return;
        Fit();
        Vector4 plane = _water.plane;
        var up = new Vector3(plane.x, plane.y, plane.z);
        Transform eye = viewer.transform;
        Vector3 below = eye.position - up * (2 * (Vector3.Dot(up, eye.position) + plane.w));
        // Without the minus left and right would change places.
        transform.SetPositionAndRotation(below, Quaternion.LookRotation(Vector3.Reflect(eye.forward, up), -Vector3.Reflect(eye.up, up)));
        (_camera.fieldOfView, _camera.nearClipPlane, _camera.farClipPlane) = (viewer.fieldOfView, viewer.nearClipPlane, viewer.farClipPlane);
        _camera.ResetProjectionMatrix();
        _camera.projectionMatrix = CutBelow(_camera.projectionMatrix, _camera.cameraToWorldMatrix, plane with { w = plane.w + Overlap });
        // The viewer sees the hero's outline through things; the water does not.
        Shader.SetGlobalFloat(s_hidesOutlines, 1);
        _camera.Render();
        Shader.SetGlobalFloat(s_hidesOutlines, 0);
        Shader.SetGlobalTexture(s_picture, _picture);
    }

    /// <summary>The same view, whose near plane is the water.</summary>
    static Matrix4x4 CutBelow(Matrix4x4 projection, Matrix4x4 cameraToWorld, Vector4 plane)
    {
        Vector4 cut = cameraToWorld.transpose * plane;
        Vector4 corner = projection.inverse * new Vector4(MathF.Sign(cut.x), MathF.Sign(cut.y), 1, 1);
        cut *= 2 / Vector4.Dot(cut, corner);
        (projection.m20, projection.m21) = (cut.x - projection.m30, cut.y - projection.m31);
        (projection.m22, projection.m23) = (cut.z - projection.m32, cut.w - projection.m33);
        return projection;
    }

    void Fit()
    {
        var size = new Vector2Int((int)MathF.Ceiling(_viewer.pixelWidth * Sharpness), (int)MathF.Ceiling(_viewer.pixelHeight * Sharpness));
        if (_picture != null && _picture.width == size.x && _picture.height == size.y) return;
        Forget();
        _camera.targetTexture = _picture = new RenderTexture(size.x, size.y, DepthBits);
    }

    void Forget()
    {
        if (_picture == null) return;
        _camera.targetTexture = null;
        Shader.SetGlobalTexture(s_picture, Texture2D.black);
        Destroy(_picture);
        _picture = null;
    }
}
