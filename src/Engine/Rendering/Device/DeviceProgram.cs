namespace Engine;

public enum UniformType { Float, Int, Matrix, Texture }

/// <summary>A uniform outside the blocks; a texture's location is its unit. It starts with the values that the code gives it.</summary>
public readonly record struct ProgramUniform(string Name, UniformType Type, int Location, int Components, int Length, float[] Initial);

/// <summary>A linked program and the uniforms that lie outside its blocks.</summary>
public sealed record DeviceProgram(int Id, ProgramUniform[] Uniforms);
