namespace Engine;

public enum GraphicsTier { Tier1 = 0, Tier2 = 1, Tier3 = 2 }

/// <summary>Drawing by hand: copies, clears and meshes without a renderer.</summary>
public static class Graphics
{
    static IGraphicsDevice? s_device;

    /// <summary>Where everything is drawn; headless until the host sets another, before anything is drawn.</summary>
    internal static IGraphicsDevice Device
    {
        get => s_device ??= new HeadlessGraphicsDevice();
        set => s_device = value;
    }

    public static GraphicsTier activeTier => Application.Profile.Device.GraphicsTier;

    /// <summary>Copies the whole picture, through the material's pass when there is one; the active target stays what it was.</summary>
    public static void Blit(Texture source, RenderTexture? target, Material? material = null, int pass = -1)
    {
        if (source == null || source.DeviceId == 0 || target is { IsDestroyed: true }) return;
        if (ReferenceEquals(source, target))
        {
            Debug.LogError($"Texture '{source.name}' cannot be copied onto itself");
            return;
        }
        // Without a card nothing shades the copy: it stays plain.
        if (material == null || Device is HeadlessGraphicsDevice) Device.Copy(source.DeviceId, ScenePicture.Open(target));
        if (material != null) DrawFullScreen(source, target, material, pass);
    }

    /// <summary>Clears the active target, whole and unmasked.</summary>
    public static void Clear(bool depth, bool color, Color value, float depthValue = 1)
    {
        Device.SetTarget(ScenePicture.Open(RenderTexture.active));
        Device.Clear(color, depth, value, depthValue);
    }

    /// <summary>Draws the mesh in this frame only, for one camera or for all; it casts no shadow.</summary>
    public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer, Camera? camera = null, int subMesh = 0)
    {
        if (mesh != null && material != null) MeshQueue.Add(mesh, matrix, material, layer, camera, subMesh);
    }

    /// <summary>The projection as the device wants it: unchanged here, into textures too.</summary>
    public static Matrix4x4 ToDeviceProjection(Matrix4x4 projection, bool intoTexture) => projection;

    static void DrawFullScreen(Texture source, RenderTexture? target, Material material, int pass)
    {
        var picture = Picture.Take();
        try
        {
            picture.SetView(Matrix4x4.identity, Matrix4x4.identity, default, target);
            picture.AddFullScreen(material, source, pass);
            picture.Build();
            picture.Draw();
        }
        finally
        {
            picture.Return();
        }
    }
}
