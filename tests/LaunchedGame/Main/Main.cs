using System;
using DBConfig;
using Engine;
using Morvek.Base;

/// <summary>The game that the tests of the launch start: it writes down what the launcher calls.</summary>
public sealed class Main : IBehaviour
{
    bool _hasUpdated;

    public IBehaviour? Create(object owner)
    {
        Tell($"Create {((GameObject)owner).name}");
        return this;
    }

    /// <summary>The name comes from another module, which must be there by now. The camera takes the place of the launcher's.</summary>
    public void Awake()
    {
        Tell($"Awake {Names.Hero}");
        new GameObject("Camera").AddComponent<Camera>();
    }

    public void Update()
    {
        if (!_hasUpdated) Tell("Update");
        _hasUpdated = true;
    }

    public void OnApplicationQuit() => Tell("OnApplicationQuit");
    public void OnDestroy() => Tell("OnDestroy");
    public void LateUpdate() { }
    public void OnGUI() { }
    public void OnApplicationPause(bool paused) => Tell($"OnApplicationPause {paused}");

    static void Tell(string call) => Console.WriteLine("> " + call);
}
