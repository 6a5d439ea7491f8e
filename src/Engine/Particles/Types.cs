namespace Engine;

public partial class ParticleSystem : Component;
public partial class ParticleSystemRenderer : Renderer;
public partial class ParticleSystemForceField : Behaviour;
