using System;

namespace Engine;

/// <summary>Ascending order in which the callbacks of a component type run within one phase.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class ExecutionOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

/// <summary>Types with a quit order get OnApplicationQuit after all others, ascending.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class QuitOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

[AttributeUsage(AttributeTargets.Class)]
public sealed class RunInEditModeAttribute : Attribute;

/// <summary>Components that are added first when missing, and destroyed last.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class RequiresAttribute(params Type[] types) : Attribute
{
    public Type[] Types { get; } = types;
}

/// <summary>
/// A component that can do more than a game's data may: run commands, open ports, send files away. Data comes over lines that others can write to, so only
/// objects of the program's own bundle, which is installed with it, can have such a component. For all others it is a missing one. Code adds it as any other.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class InstalledOnlyAttribute : Attribute
{
    public static bool Marks(Type type) => type.IsDefined(typeof(InstalledOnlyAttribute), true);
}

/// <summary>A private field that scenes, templates and clones keep.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StoredAttribute : Attribute;

/// <summary>A public field that scenes, templates and clones leave out.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;
