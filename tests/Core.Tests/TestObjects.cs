/*
 * Keeps a list of the game objects a test makes through Add and destroys them in Dispose, so they
 * do not stay behind on the host.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Tests;

/// <summary>Objects on the host of the tests, which go with the test.</summary>
sealed class TestObjects : IDisposable
{
    readonly List<GameObject> _made = [];

    public HeadlessHost Host { get; } = TestHost.Get();

    public GameObject Add(string name = "object")
    {
        var made = new GameObject(name);
        _made.Add(made);
        return made;
    }

    public T Add<T>() where T : Component => Add(typeof(T).Name).AddComponent<T>();

    public void Dispose()
    {
        foreach (GameObject made in _made)
        {
            // An object the test has destroyed itself counts as false and is skipped.
            if (made) EngineObject.DestroyImmediate(made);
        }
    }
}
