using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>How much of a model is shown.</summary>
public enum ModelLODLevel { None = -1, Default = 0, Placeholder = 1, Hide = 2 }

/// <summary>A model that was asked for: the instance, or the number of the request that brings it.</summary>
public struct ResHolder(ModelLODLevel lod, GameObject? go, string prefabPath, bool async = false, ID64 asyncGUID = default)
{
    public GameObject? go = go;
    /// <summary>The path that was loaded in the end.</summary>
    public string prefabPath = prefabPath;
    public ModelLODLevel lod = lod, userLod;
    public bool async = async;
    public ID64 asyncGUID = asyncGUID;

    public readonly bool IsNull() => go == null;

    public static implicit operator bool(ResHolder holder) => holder.go != null;
    public static implicit operator GameObject?(ResHolder holder) => holder.go;
    public static implicit operator Transform?(ResHolder holder) => holder.go != null ? holder.go.transform : null;

    /// <summary>The level that shows less.</summary>
    public static ModelLODLevel GetLower(ModelLODLevel a, ModelLODLevel b) => a > b ? a : b;
}
