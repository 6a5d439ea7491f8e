using System;

namespace Engine;

/// <summary>Keeps the components of an object together that need one another, as their <see cref="RequiresAttribute"/> says.</summary>
static class RequiredComponents
{
    /// <summary>Adds what a component of that class requires and the object does not have yet.</summary>
    internal static void Add(GameObject owner, ComponentType info)
    {
        if (info.Required.Length == 0 || info.IsBeingAdded) return;
        info.IsBeingAdded = true;
        try
        {
            foreach (Type required in info.Required)
            {
                if (owner.GetComponent(required) == null && !IsBeingAdded(required)) owner.AddComponent(required);
            }
        }
        finally
        {
            info.IsBeingAdded = false;
        }
    }

    /// <summary>Adds what the present components require and a document left out.</summary>
    internal static void AddMissing(GameObject owner)
    {
        for (int i = 0; i < owner.Components.Length; i++) Add(owner, owner.Components[i].Class);
    }

    /// <summary>Another component of the object needs this one, and nothing else there could stand in for it.</summary>
    internal static bool Need(Component component)
    {
        ReadOnlySpan<Component> all = component.gameObject.Components;
        foreach (Component other in all)
        {
            if (other.IsDying || ReferenceEquals(other, component)) continue;
            foreach (Type required in other.Class.Required)
            {
                if (required.IsInstanceOfType(component) && Count(all, required) == 1) return true;
            }
        }
        return false;
    }

    static bool IsBeingAdded(Type type) => !type.IsAbstract && ComponentType.Of(type).IsBeingAdded;

    static int Count(ReadOnlySpan<Component> among, Type type)
    {
        int count = 0;
        foreach (Component component in among)
        {
            if (!component.IsDying && type.IsInstanceOfType(component)) count++;
        }
        return count;
    }
}
