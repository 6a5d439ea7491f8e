namespace Engine;

/// <summary>How a sound gets quieter with its distance.</summary>
public enum AudioRolloffMode { Logarithmic = 0, Linear = 1, Custom = 2 }
