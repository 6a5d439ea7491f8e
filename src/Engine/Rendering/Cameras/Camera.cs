using System;

namespace Engine;

/// <summary>Draws the scene as seen from its transform, along +z, into the window or a texture.</summary>
public sealed partial class Camera : Behaviour
{
    /// <summary>Raised for every camera just before it culls; what a listener moves is seen in the picture.</summary>
    public static event Action<Camera>? onPreCull;
    public static event Action<Camera>? onPostRender;

    [Stored] float _aspect;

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
    /// <summary>Soft edges also before image steps; what is drawn directly has the samples of its target.</summary>
    public bool allowMSAA { get; set; } = true;
    /// <summary>Kept without effect, as is the one below: a target's own format decides.</summary>
    public bool allowHDR { get; set; } = true;
    public bool useOcclusionCulling { get; set; } = true;
    public DepthTextureMode depthTextureMode { get; set; }

    /// <summary>Width by height of the target, until it is set.</summary>
    public float aspect
    {
        get => _aspect > 0 ? _aspect : (float)pixelWidth / Math.Max(1, pixelHeight);
        set => _aspect = value;
    }

    public int pixelWidth => targetTexture != null ? targetTexture.width : Graphics.Device.WindowSize.x;
    public int pixelHeight => targetTexture != null ? targetTexture.height : Graphics.Device.WindowSize.y;

    public void ResetAspect() => _aspect = 0;
}
