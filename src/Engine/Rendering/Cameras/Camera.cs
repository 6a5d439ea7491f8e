using System;

namespace Engine;

/// <summary>Draws the scene as seen from its transform, along +z, into the window or a texture.</summary>
public sealed partial class Camera : Behaviour
{
    /// <summary>Raised for every camera just before it culls; what a listener moves is seen in the picture.</summary>
    public static event Action<Camera>? onPreCull;
    public static event Action<Camera>? onPostRender;

    /// <summary>Cameras draw in ascending depth, equal ones in the order of their creation.</summary>
    public float depth { get; set; }
    public CameraClearFlags clearFlags { get; set; } = CameraClearFlags.Skybox;
    public Color backgroundColor { get; set; } = new(0.19f, 0.3f, 0.47f, 0);
    public bool orthographic { get; set; }
    /// <summary>Half the height of what an orthographic camera sees.</summary>
    public float orthographicSize { get; set; } = 5;
    /// <summary>Vertical, in degrees.</summary>
    public float fieldOfView { get; set; } = 60;
    public float nearClipPlane { get; set; } = 0.3f;
    public float farClipPlane { get; set; } = 1000;
    public int cullingMask { get; set; } = -1;
    /// <summary>Null draws into the window.</summary>
    public RenderTexture? targetTexture { get; set; }
    public bool allowHDR { get; set; } = true;
    public bool allowMSAA { get; set; } = true;
    public bool useOcclusionCulling { get; set; } = true;
    public DepthTextureMode depthTextureMode { get; set; }

    /// <summary>Width by height of the target, until it is set.</summary>
    public float aspect { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public int pixelWidth => throw new NotImplementedException();
    public int pixelHeight => throw new NotImplementedException();

    /// <summary>From position and rotation, without scale; the view looks along -z.</summary>
    public Matrix4x4 worldToCameraMatrix => throw new NotImplementedException();
    public Matrix4x4 cameraToWorldMatrix => throw new NotImplementedException();
    public Matrix4x4 projectionMatrix { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    public void ResetAspect() => throw new NotImplementedException();
    public void ResetProjectionMatrix() => throw new NotImplementedException();

    /// <summary>x and y in pixels from the bottom left, z the depth along the camera's forward; a negative depth lies mirrored behind it.</summary>
    public Vector3 ScreenToWorldPoint(Vector3 point) => throw new NotImplementedException();
    public Vector3 WorldToScreenPoint(Vector3 point) => throw new NotImplementedException();
    public Ray ScreenPointToRay(Vector3 point) => throw new NotImplementedException();

    /// <summary>Draws one picture now, also when the camera is disabled.</summary>
    public void Render() => throw new NotImplementedException();

    /// <summary>Draws only what has the shader's own value of the tag, with the shader in place of the materials' own.</summary>
    public void RenderWithShader(Shader shader, string tag) => throw new NotImplementedException();

    /// <summary>The first enabled camera tagged "MainCamera".</summary>
    public static Camera? main => throw new NotImplementedException();
    public static int allCamerasCount => throw new NotImplementedException();
    public static Camera[] allCameras => throw new NotImplementedException();

    /// <summary>Fills the array with the enabled cameras in the order of their creation; returns how many were written.</summary>
    public static int GetAllCameras(Camera[] cameras) => throw new NotImplementedException();

    static void RaisePreCull(Camera camera) => onPreCull?.Invoke(camera);
    static void RaisePostRender(Camera camera) => onPostRender?.Invoke(camera);
}
