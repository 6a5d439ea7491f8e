using System;
using System.Collections.Concurrent;

namespace Engine;

/// <summary>Raises the events of all web sockets on the main thread, in the early part of a frame.</summary>
public sealed class WebSocketManager
{
    readonly ConcurrentQueue<Action> _events = [];
    readonly Action _update;

    WebSocketManager() => _update = Update;

    public static WebSocketManager Instance { get; } = new();

    /// <summary>Raises what has happened so far, without waiting for the next frame.</summary>
    public void Update()
    {
        while (_events.TryDequeue(out var raise)) Guard.Run(raise);
    }

    /// <summary>Any thread.</summary>
    internal void Add(Action raise)
    {
        _events.Enqueue(raise);
        MainThread.Post(_update);
    }
}
