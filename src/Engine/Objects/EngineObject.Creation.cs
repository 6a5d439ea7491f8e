using System;

namespace Engine;

public abstract partial class EngineObject
{
    public static T Instantiate<T>(T source) where T : EngineObject => throw new NotImplementedException();
    public static T Instantiate<T>(T source, Vector3 position, Quaternion rotation) where T : EngineObject => throw new NotImplementedException();
    public static void Destroy(EngineObject? target) => throw new NotImplementedException();
    public static void DestroyImmediate(EngineObject? target, bool allowAssets = false) => throw new NotImplementedException();
    public static void DontDestroyOnLoad(EngineObject? root) => throw new NotImplementedException();
    public static EngineObject? FindObjectOfType(Type type, bool inactive = false) => throw new NotImplementedException();
    public static EngineObject[] FindObjectsOfType(Type type, bool inactive = false) => throw new NotImplementedException();
    public static T? FindObjectOfType<T>(bool inactive = false) where T : class => throw new NotImplementedException();
    public static T[] FindObjectsOfType<T>(bool inactive = false) where T : class => throw new NotImplementedException();
}
