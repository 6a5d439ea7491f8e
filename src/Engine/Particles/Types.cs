/*
 * Ties the particle classes to their base types; the renderer writes no geometry.
 */
namespace Engine;

public partial class ParticleSystem : Component;
public partial class ParticleSystemRenderer : DynamicRenderer
{
    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer) { }
}
public partial class ParticleSystemForceField : Behaviour;
