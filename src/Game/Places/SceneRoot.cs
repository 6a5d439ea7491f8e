using Engine;
using ZUVovadar;

namespace PlumeGame;

/// <summary>Stands on the root object of a place's scene.</summary>
public sealed class SceneRoot : Behaviour
{
    /// <summary>What the place was made from.</summary>
    [Stored] AssetReferencePath assetPath;
}
