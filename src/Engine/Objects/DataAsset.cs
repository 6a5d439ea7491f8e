using System;
using System.Reflection;

namespace Engine;

/// <summary>A serialised data object outside scenes; shared, never copied with what refers to it.</summary>
public abstract class DataAsset : EngineObject
{
    const BindingFlags AnyConstructor = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DoNotWrapExceptions;

    /// <summary>Null for a type that is no data asset. What its constructor throws reaches the caller.</summary>
    public static DataAsset? Create(Type type) =>
        type is { IsAbstract: false } && type.IsSubclassOf(typeof(DataAsset))
            ? (DataAsset?)Activator.CreateInstance(type, AnyConstructor, null, null, null) : null;

    public static T Create<T>() where T : DataAsset => (T)Create(typeof(T))!;

    internal override EngineObject Duplicate() => Cloning.Copy(this);
}
