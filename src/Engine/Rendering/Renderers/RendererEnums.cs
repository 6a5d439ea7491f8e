/*
 * Defines a renderer's shadow, probe and motion vector options with fixed numbers; LightProbeUsage
 * skips 3.
 */
namespace Engine;

public enum ShadowCastingMode { Off = 0, On = 1, TwoSided = 2, ShadowsOnly = 3 }

public enum LightProbeUsage { Off = 0, BlendProbes = 1, UseProxyVolume = 2, CustomProvided = 4 }

public enum ReflectionProbeUsage { Off = 0, BlendProbes = 1, BlendProbesAndSkybox = 2, Simple = 3 }

public enum MotionVectorGenerationMode { Camera = 0, Object = 1, ForceNoMotion = 2 }
