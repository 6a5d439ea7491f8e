namespace Engine;

/// <summary>Finds the objects of other assets that a document refers to.</summary>
interface IAssetResolver
{
    /// <summary>The main object of the asset for an empty part name; null when nothing open holds it.</summary>
    EngineObject? Resolve(string assetId, string part);
}
