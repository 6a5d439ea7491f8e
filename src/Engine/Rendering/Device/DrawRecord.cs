namespace Engine;

/// <summary>One renderer slot drawn with one pass. Without a renderer it was a mesh or a copy drawn by hand.</summary>
public readonly record struct DrawRecord(Camera? Camera, RenderTexture? Target, Renderer? Renderer, int Slot, Material? Material, Shader Shader, int Pass, string Keywords);
