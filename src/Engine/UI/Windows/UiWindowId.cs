using System;

namespace Engine;

/// <summary>Names a window and knows its instance, which is there only while the manager keeps it.</summary>
public sealed class UiWindowId(string name, UiWindowManager manager, Type declaredType, GameObject template)
{
    public string name { get; } = name;
    public UiWindowManager manager { get; } = manager;
    public Type declaredType { get; } = declaredType;
    public UiWindow? instance { get; internal set; }
    public bool hasInstance => instance != null;

    internal GameObject Template { get; } = template;

    public UiWindow? Open(object? properties = null) => manager.Open(this, properties);
}
