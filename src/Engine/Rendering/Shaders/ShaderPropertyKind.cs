/*
 * Names a shader property and fixes the numbers of its kinds.
 */
namespace Engine;

public enum ShaderPropertyKind { Color = 0, Vector = 1, Float = 2, Range = 3, Texture = 4 }

public readonly record struct ShaderProperty(string Name, ShaderPropertyKind Kind);
