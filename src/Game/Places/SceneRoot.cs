using Engine;

namespace PlumeGame;

/// <summary>Stands on the root object of a place's scene.</summary>
public sealed class SceneRoot : Behaviour
{
}
