using System;
using System.Reflection;
using Engine;

namespace PlumeGame.Tests.Kit;

/// <summary>Components as a scene would bring them: their stored fields are set before they wake.</summary>
sealed class SceneParts : IDisposable
{
    public readonly HeadlessHost Host = TestHost.Get();
    public readonly GameObject Object = new("part");

    public SceneParts() => Object.SetActive(false);

    public T Add<T>(params (string Field, object? Value)[] fields) where T : Component => Add<T>(Object, fields);

    public static T Add<T>(GameObject owner, params (string Field, object? Value)[] fields) where T : Component
    {
        T part = owner.AddComponent<T>();
        foreach ((string field, object? value) in fields) Set(part, field, value);
        return part;
    }

    public static void Set(object part, string name, object? value)
    {
        for (Type? type = part.GetType(); type != null; type = type.BaseType)
        {
            if (type.GetField(name, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly) is not { } field)
                continue;
            field.SetValue(part, value);
            return;
        }
        throw new MissingFieldException(part.GetType().Name, name);
    }

    /// <summary>An event that calls.</summary>
    public static EngineEvent Calls(Action listener)
    {
        EngineEvent made = new();
        made.AddListener(listener);
        return made;
    }

    public static ZUVovadar.EngineEvent_String CallsWithText(Action<string> listener)
    {
        ZUVovadar.EngineEvent_String made = new();
        made.AddListener(listener);
        return made;
    }

    public void Appear()
    {
        Object.SetActive(false);
        Object.SetActive(true);
    }

    public void Dispose() => EngineObject.DestroyImmediate(Object);
}
