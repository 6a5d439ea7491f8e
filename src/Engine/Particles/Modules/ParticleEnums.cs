/*
 * Names the choices that the particle modules store; a field without an initialiser starts at the
 * member numbered 0, so ParticleForce.space starts as Local.
 */
namespace Engine;

public enum ParticleSpace { Local = 0, World = 1, Custom = 2 }

/// <summary>Which scale sizes follow: of all parents, of the object alone, or none but the shape's.</summary>
public enum ParticleScaling { Hierarchy = 0, Local = 1, Shape = 2 }

public enum ParticleStopAction { None = 0, Disable = 1, Destroy = 2, Callback = 3 }

/// <summary>
/// The numbers have gaps: a cast from 1 or 3 gives a value with no name here, so a switch over
/// shapes needs a default case.
/// </summary>
public enum ParticleShapeType
{
    Sphere = 0, Hemisphere = 2, Cone = 4, Box = 5, Mesh = 6, Circle = 10, SingleSidedEdge = 12, MeshRenderer = 13, SkinnedMeshRenderer = 14,
}

public enum ParticleSheetRows { WholeSheet = 0, SingleRow = 1 }

public enum ParticleRenderMode { Billboard = 0, Stretch = 1, HorizontalBillboard = 2, VerticalBillboard = 3, Mesh = 4, None = 5 }

public enum ParticleAlignment { View = 0, World = 1, Local = 2, Facing = 3, Velocity = 4 }

public enum ParticleSortMode { None = 0, Distance = 1, OldestInFront = 2, YoungestInFront = 3 }

public enum ParticleVertexStream { Position = 0, Normal = 1, Tangent = 2, Color = 3, UV = 4 }
