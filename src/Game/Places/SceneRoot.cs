using Engine;
using ZUVovadar;

namespace PlumeGame;

/// <summary>Stands on the root object of a place's scene.</summary>
public sealed class SceneRoot : Behaviour
{
    /// <summary>Path of the scene file from which the place was built.</summary>
    [Stored] AssetReferencePath assetPath;
}
