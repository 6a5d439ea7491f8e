using System;

namespace Engine;

/// <summary>One node of the frame: known by its type's name, does its own update, then its sub-systems in order.</summary>
public struct PlayerLoopSystem
{
    public Type? type;
    public Action? update;
    public PlayerLoopSystem[]? subSystems;

    public PlayerLoopSystem(Type type, Action update) => (this.type, this.update) = (type, update);

    public PlayerLoopSystem(Type type, params PlayerLoopSystem[] subSystems) => (this.type, this.subSystems) = (type, subSystems);
}
