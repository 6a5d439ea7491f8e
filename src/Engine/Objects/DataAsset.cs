using System;

namespace Engine;

/// <summary>A serialised data object outside scenes; shared, never copied with what refers to it.</summary>
public abstract class DataAsset : EngineObject
{
    /// <summary>Null for a type that is no data asset.</summary>
    public static DataAsset? Create(Type type) =>
        type is { IsAbstract: false } && type.IsSubclassOf(typeof(DataAsset)) ? (DataAsset?)Activator.CreateInstance(type, nonPublic: true) : null;
    public static T Create<T>() where T : DataAsset => (T)Create(typeof(T))!;

    internal override EngineObject Duplicate() => Cloning.Copy(this);
}
