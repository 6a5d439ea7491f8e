/*
 * Numbered choices for a Light; LightSelector picks only Directional and Point ones.
 */
namespace Engine;

public enum LightType { Spot = 0, Directional = 1, Point = 2 }

public enum LightRenderMode { Auto = 0, ForcePixel = 1, ForceVertex = 2 }

public enum LightShadows { None = 0, Hard = 1, Soft = 2 }
