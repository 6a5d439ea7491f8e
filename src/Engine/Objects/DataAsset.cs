using System;

namespace Engine;

/// <summary>A serialised data object outside scenes; shared, never copied with what refers to it.</summary>
public abstract partial class DataAsset : EngineObject
{
    public static DataAsset? Create(Type type) => throw new NotImplementedException();
    public static T Create<T>() where T : DataAsset => (T)Create(typeof(T))!;
}
