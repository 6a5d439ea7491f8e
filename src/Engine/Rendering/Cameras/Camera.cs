using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Draws the scene as seen from its transform, along +z, into the window or a texture.</summary>
public sealed partial class Camera : Behaviour
{
    static readonly List<Camera> s_enabled = [];

    [Stored] float _aspect;
    /// <summary>Set by hand.</summary>
    Matrix4x4? _projection;

    /// <summary>Raised for every camera just before it culls; what a listener moves is seen in the picture.</summary>
    public static event Action<Camera>? onPreCull;
    public static event Action<Camera>? onPostRender;

    /// <summary>Enabled cameras of active objects, by creation.</summary>
    internal static List<Camera> Enabled => s_enabled;

    /// <summary>Cameras draw in ascending depth, equal ones in the order of their creation.</summary>
    public float depth { get; set => field = value.Or(field); }
    public CameraClearFlags clearFlags { get; set; } = CameraClearFlags.Skybox;
    public Color backgroundColor { get; set => field = value.Or(field); } = new(0.19f, 0.3f, 0.47f, 0);
    public bool orthographic { get; set; }
    /// <summary>Half the height of what an orthographic camera sees.</summary>
    public float orthographicSize { get; set => field = value.Or(field); } = 5;
    /// <summary>Vertical, in degrees.</summary>
    public float fieldOfView { get; set => field = value.Or(field); } = 60;
    public float nearClipPlane { get; set => field = value.Or(field); } = 0.3f;
    public float farClipPlane { get; set => field = value.Or(field); } = 1000;
    public int cullingMask { get; set; } = -1;
    /// <summary>Null draws into the window.</summary>
    public RenderTexture? targetTexture { get; set; }
    /// <summary>Soft edges also before image steps; what is drawn directly has the samples of its target.</summary>
    public bool allowMSAA { get; set; } = true;
    // Kept without effect. Whether colours may be brighter than white is up to the target's format.
    public bool allowHDR { get; set; } = true;
    public bool useOcclusionCulling { get; set; } = true;
    public DepthTextureMode depthTextureMode { get; set; }

    /// <summary>Width by height of the target, until it is set.</summary>
    public float aspect
    {
        get => _aspect > 0 ? _aspect : (float)pixelWidth / Math.Max(1, pixelHeight);
        set => _aspect = value.Or(_aspect);
    }

    public int pixelWidth => targetTexture != null ? targetTexture.width : Graphics.Device.WindowSize.x;
    public int pixelHeight => targetTexture != null ? targetTexture.height : Graphics.Device.WindowSize.y;

    public void ResetAspect() => _aspect = 0;

    /// <summary>The first enabled camera tagged "MainCamera".</summary>
    public static Camera? main
    {
        get
        {
            foreach (var camera in s_enabled)
                if (camera.CompareTag("MainCamera")) return camera;
            return null;
        }
    }

    public static int allCamerasCount => s_enabled.Count;
    public static Camera[] allCameras => [.. s_enabled];

    /// <summary>Fills the array with the enabled cameras in the order of their creation; returns how many were written.</summary>
    public static int GetAllCameras(Camera[] cameras)
    {
        int count = Math.Min(cameras.Length, s_enabled.Count);
        s_enabled.CopyTo(0, cameras, 0, count);
        return count;
    }

    internal override void EngineEnable()
    {
        int place = s_enabled.Count;
        while (place > 0 && s_enabled[place - 1].instanceId > instanceId) place--;
        s_enabled.Insert(place, this);
    }

    internal override void EngineDisable() => s_enabled.Remove(this);

    /// <summary>From position and rotation, without scale; the view looks along -z.</summary>
    public Matrix4x4 worldToCameraMatrix => cameraToWorldMatrix.inverse;

    public Matrix4x4 cameraToWorldMatrix => Matrix4x4.TRS(transform.position, transform.rotation, new Vector3(1, 1, -1));

    /// <summary>To a clip volume from -w to w on all axes. Set by hand it stays until <see cref="ResetProjectionMatrix"/>.</summary>
    public Matrix4x4 projectionMatrix
    {
        get
        {
            if (_projection is { } own) return own;
            float width = orthographicSize * aspect;
            return orthographic
                ? Matrix4x4.Ortho(-width, width, -orthographicSize, orthographicSize, nearClipPlane, farClipPlane)
                : Matrix4x4.Perspective(fieldOfView, aspect, nearClipPlane, farClipPlane);
        }
        set => _projection = value;
    }

    public void ResetProjectionMatrix() => _projection = null;

    /// <summary>x and y in pixels from the bottom left, z the depth along the camera's forward; a negative depth lies mirrored behind it.</summary>
    public Vector3 ScreenToWorldPoint(Vector3 point)
    {
        Matrix4x4 p = projectionMatrix;
        float w = p.m33 - p.m32 * point.z;
        float x = (point.x / pixelWidth * 2 - 1) * w, y = (point.y / pixelHeight * 2 - 1) * w;
        var view = new Vector3((x + p.m02 * point.z - p.m03) / p.m00, (y + p.m12 * point.z - p.m13) / p.m11, -point.z);
        return cameraToWorldMatrix.MultiplyPoint3x4(view);
    }

    public Vector3 WorldToScreenPoint(Vector3 point)
    {
        Vector3 view = worldToCameraMatrix.MultiplyPoint3x4(point);
        Vector4 clip = projectionMatrix * new Vector4(view.x, view.y, view.z, 1);
        return new Vector3((clip.x / clip.w + 1) / 2 * pixelWidth, (clip.y / clip.w + 1) / 2 * pixelHeight, -view.z);
    }

    /// <summary>From the near plane on through the pixel.</summary>
    public Ray ScreenPointToRay(Vector3 point)
    {
        Vector3 near = ScreenToWorldPoint(new Vector3(point.x, point.y, nearClipPlane));
        return new Ray(near, (ScreenToWorldPoint(new Vector3(point.x, point.y, farClipPlane)) - near).normalized);
    }

    /// <summary>Draws one picture now, also when the camera is disabled.</summary>
    public void Render() => Render(null, "");

    /// <summary>Draws only what has the shader's own value of the tag, with the shader in place of the materials' own.</summary>
    public void RenderWithShader(Shader shader, string tag)
    {
        if (shader != null) Render(shader, tag);
    }

    /// <summary>
    /// The steps of one picture. Callbacks that fail are logged and the picture goes on; the matrices are read after the
    /// first of them, so that what those move is seen.
    /// </summary>
    void Render(Shader? replacement, string tag)
    {
        if (IsDestroyed || targetTexture is { IsDestroyed: true }) return;
        var picture = Picture.Take();
        var active = RenderTexture.active;
        try
        {
            RenderPipeline.BeginCamera(this);
            Listeners.Call(onPreCull, this);
            Tell(Callback.OnPreCull);

            var images = new ImageSteps(this);
            RenderTexture.active = images.DrawTarget;
            if (replacement is not null) picture.Replace(replacement, tag);
            picture.SetView(worldToCameraMatrix, projectionMatrix, transform.position, images.DrawTarget);
            picture.Cull(this);
            Tell(Callback.OnPreRender);

            picture.Collect();
            picture.Build();
            picture.Clear(clearFlags, backgroundColor);
            picture.Draw();
            Tell(Callback.OnPostRender);
            Listeners.Call(onPostRender, this);

            images.Run();
            RenderPipeline.EndCamera(this);
        }
        finally
        {
            RenderTexture.active = active;
            picture.Return();
        }
    }

    void Tell(Callback callback)
    {
        for (int i = 0; i < gameObject.Components.Length;)
        {
            Component receiver = gameObject.Components[i];
            if (receiver.TakesPart) receiver.Call(callback);
            // One that took itself away has left its place to the next.
            if (i < gameObject.Components.Length && ReferenceEquals(gameObject.Components[i], receiver)) i++;
        }
    }
}

public enum CameraClearFlags { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 }

[Flags]
public enum DepthTextureMode { None = 0, Depth = 1, DepthNormals = 2, MotionVectors = 4 }
