namespace Engine;

/// <summary>Advances particle systems and trails once per frame.</summary>
static partial class ParticleWorld
{
    internal static void Update() { }
}
