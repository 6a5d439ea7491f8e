/*
 * Numbered choices for a scene's ambient light, default reflection and fog.
 */
namespace Engine;

public enum AmbientMode { Skybox = 0, Trilight = 1, Flat = 3, Custom = 4 }

public enum DefaultReflectionMode { Skybox = 0, Custom = 1 }

public enum FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 }
