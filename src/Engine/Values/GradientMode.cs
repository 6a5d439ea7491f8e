namespace Engine;

/// <summary>Blend mixes neighbouring keys; Fixed keeps the colour of the next key up to its time.</summary>
public enum GradientMode { Blend, Fixed }
