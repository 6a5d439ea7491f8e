/*
 * Passes each read and write on to the SceneLighting of whichever scene is active at that moment.
 * No value is held here, so a switch of the active scene changes them all at once, and a setter
 * touches that one scene only. Setters of colours and floats go through Or with the present value
 * as the alternative; enums, whole numbers, flags, references and the probe are stored as given.
 */
namespace Engine;

/// <summary>Ambient light, fog and sky of the active scene. Every scene starts with the defaults.</summary>
public static class RenderSettings
{
    /// <summary>
    /// Looked up at every access: a kept reference would go on pointing at the former scene after a
    /// switch.
    /// </summary>
    static SceneLighting Now => SceneManager.Active.Lighting;

    public static AmbientMode ambientMode { get => Now.AmbientMode; set => Now.AmbientMode = value; }
    public static Color ambientSkyColor { get => Now.AmbientSkyColor; set => Now.AmbientSkyColor = value.Or(Now.AmbientSkyColor); }
    public static Color ambientEquatorColor { get => Now.AmbientEquatorColor; set => Now.AmbientEquatorColor = value.Or(Now.AmbientEquatorColor); }
    public static Color ambientGroundColor { get => Now.AmbientGroundColor; set => Now.AmbientGroundColor = value.Or(Now.AmbientGroundColor); }
    public static Color ambientLight { get => Now.AmbientLight; set => Now.AmbientLight = value.Or(Now.AmbientLight); }
    /// <summary>
    /// AmbientColors multiplies only the skybox's two colours by this, not those of the other
    /// modes.
    /// </summary>
    public static float ambientIntensity { get => Now.AmbientIntensity; set => Now.AmbientIntensity = value.Or(Now.AmbientIntensity); }
    /// <summary>
    /// A struct, copied on the way out and in: to alter one coefficient, change a copy and assign
    /// it back.
    /// </summary>
    public static AmbientProbe ambientProbe { get => Now.AmbientProbe; set => Now.AmbientProbe = value; }
    public static Texture? customReflection { get => Now.CustomReflection; set => Now.CustomReflection = value; }
    public static DefaultReflectionMode defaultReflectionMode { get => Now.DefaultReflectionMode; set => Now.DefaultReflectionMode = value; }
    public static int defaultReflectionResolution { get => Now.DefaultReflectionResolution; set => Now.DefaultReflectionResolution = value; }
    public static float reflectionIntensity { get => Now.ReflectionIntensity; set => Now.ReflectionIntensity = value.Or(Now.ReflectionIntensity); }
    public static int reflectionBounces { get => Now.ReflectionBounces; set => Now.ReflectionBounces = value; }
    public static bool fog { get => Now.Fog; set => Now.Fog = value; }
    public static Color fogColor { get => Now.FogColor; set => Now.FogColor = value.Or(Now.FogColor); }
    public static FogMode fogMode { get => Now.FogMode; set => Now.FogMode = value; }
    public static float fogDensity { get => Now.FogDensity; set => Now.FogDensity = value.Or(Now.FogDensity); }
    public static float fogStartDistance { get => Now.FogStartDistance; set => Now.FogStartDistance = value.Or(Now.FogStartDistance); }
    public static float fogEndDistance { get => Now.FogEndDistance; set => Now.FogEndDistance = value.Or(Now.FogEndDistance); }
    public static float flareFadeSpeed { get => Now.FlareFadeSpeed; set => Now.FlareFadeSpeed = value.Or(Now.FlareFadeSpeed); }
    public static float flareStrength { get => Now.FlareStrength; set => Now.FlareStrength = value.Or(Now.FlareStrength); }
    public static float haloStrength { get => Now.HaloStrength; set => Now.HaloStrength = value.Or(Now.HaloStrength); }
    public static Material? skybox { get => Now.Skybox; set => Now.Skybox = value; }
    /// <summary>
    /// LightSelector ranks this light above any brightness, but only among enabled directional
    /// lights with an intensity above 0. With null the brightest comes first.
    /// </summary>
    public static Light? sun { get => Now.Sun; set => Now.Sun = value; }
}

public enum AmbientMode { Skybox = 0, Trilight = 1, Flat = 3, Custom = 4 }

public enum DefaultReflectionMode { Skybox = 0, Custom = 1 }

/// <summary>
/// There is no member for 0, so a field of this type needs an initial value; SceneLighting gives it
/// ExponentialSquared.
/// </summary>
public enum FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 }
