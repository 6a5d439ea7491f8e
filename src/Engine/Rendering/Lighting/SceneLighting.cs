/*
 * Holds the lighting values of one scene, with the defaults it starts from; RenderSettings and
 * LightmapSettings reach them through the active scene.
 */
namespace Engine;

/// <summary>What a scene sets for everything that is drawn while it is the active one.</summary>
sealed class SceneLighting
{
    /// <summary>
    /// Starts as Skybox, the zero value. While Skybox below is null, AmbientColors then takes the
    /// sky, equator and ground colours.
    /// </summary>
    internal AmbientMode AmbientMode;
    internal Color AmbientSkyColor = new(0.21f, 0.23f, 0.26f, 1);
    internal Color AmbientEquatorColor = new(0.11f, 0.13f, 0.13f, 1);
    internal Color AmbientGroundColor = new(0.05f, 0.04f, 0.04f, 1);
    internal Color AmbientLight = new(0.21f, 0.23f, 0.26f, 1);
    internal float AmbientIntensity = 1;
    internal AmbientProbe AmbientProbe;
    internal Texture? CustomReflection;
    internal DefaultReflectionMode DefaultReflectionMode;
    internal int DefaultReflectionResolution = 128;
    internal float ReflectionIntensity = 1;
    internal int ReflectionBounces = 1;
    internal bool Fog;
    internal Color FogColor = new(0.5f, 0.5f, 0.5f, 1);
    internal FogMode FogMode = FogMode.ExponentialSquared;
    internal float FogDensity = 0.01f;
    internal float FogStartDistance;
    internal float FogEndDistance = 300;
    internal float FlareFadeSpeed = 3;
    internal float FlareStrength = 1;
    internal float HaloStrength = 0.5f;
    internal Material? Skybox;
    internal Light? Sun;
    /// <summary>
    /// Must not be null, since LightmapSettings clones it and reads its length; the setter there
    /// turns null into an empty array.
    /// </summary>
    internal LightmapData[] Lightmaps = [];
}
