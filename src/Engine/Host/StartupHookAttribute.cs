using System;

namespace Engine;

public enum StartupPhase
{
    /// <summary>All compiled modules are loaded; nothing of the game has run.</summary>
    ModulesLoaded,
    BeforeFirstScene,
    AfterFirstScene,
}

/// <summary>A static method without parameters that every start calls once: by phase, then ascending order, then order of the modules.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class StartupHookAttribute(StartupPhase phase, int order = 0) : Attribute
{
    public StartupPhase Phase { get; } = phase;
    public int Order { get; } = order;
}
