namespace Engine;

/// <summary>Found and referred to by programs; pushes nothing.</summary>
public sealed class ParticleSystemForceField : Behaviour;
