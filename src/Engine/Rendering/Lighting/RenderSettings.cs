namespace Engine;

/// <summary>Ambient light, fog and sky of the active scene.</summary>
public static partial class RenderSettings
{
    public static AmbientMode ambientMode { get; set; }
    public static Color ambientSkyColor { get; set; } = new(0.21f, 0.23f, 0.26f, 1);
    public static Color ambientEquatorColor { get; set; } = new(0.11f, 0.13f, 0.13f, 1);
    public static Color ambientGroundColor { get; set; } = new(0.05f, 0.04f, 0.04f, 1);
    public static Color ambientLight { get; set; } = new(0.21f, 0.23f, 0.26f, 1);
    public static float ambientIntensity { get; set; } = 1;
    public static AmbientProbe ambientProbe { get; set; }
    public static Texture? customReflection { get; set; }
    public static DefaultReflectionMode defaultReflectionMode { get; set; }
    public static int defaultReflectionResolution { get; set; } = 128;
    public static float reflectionIntensity { get; set; } = 1;
    public static int reflectionBounces { get; set; } = 1;
    public static bool fog { get; set; }
    public static Color fogColor { get; set; } = new(0.5f, 0.5f, 0.5f, 1);
    public static FogMode fogMode { get; set; } = FogMode.ExponentialSquared;
    public static float fogDensity { get; set; } = 0.01f;
    public static float fogStartDistance { get; set; }
    public static float fogEndDistance { get; set; } = 300;
    public static float flareFadeSpeed { get; set; } = 3;
    public static float flareStrength { get; set; } = 1;
    public static float haloStrength { get; set; } = 0.5f;
    public static Material? skybox { get; set; }
    public static Light? sun { get; set; }
}
