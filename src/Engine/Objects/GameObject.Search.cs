/*
 * Looks up components by type or by class name on one object, on the tree below it, or on the
 * chain of parents above it. Lookups for a single component stop at the first match and give null
 * when there is none. Those for several pass a list down through the AddComponentsTo and
 * AddComponentsInChildrenTo helpers, which only append. The list is either the caller's, cleared
 * first, or a rented one that ToArray copies and gives back. Matches come in the order of
 * Components, and a parent's come before its children's.
 */
using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

public sealed partial class GameObject
{
    /// <summary>
    /// A base class or an interface matches too, so with several candidates the one that stands
    /// first in Components wins.
    /// </summary>
    public Component? GetComponent(Type type)
    {
        if (type == null) return null;
        foreach (Component component in Components)
        {
            if (type.IsInstanceOfType(component)) return component;
        }
        return null;
    }

    /// <summary>By the name of the class or of one it derives from, with or without its namespace.</summary>
    public Component? GetComponent(string typeName)
    {
        foreach (Component component in Components)
        {
            // Climbs from the concrete class and stops before EngineObject, so that name itself
            // finds nothing. The comparison is exact and case-sensitive.
            for (Type? type = component.GetType(); type != typeof(EngineObject); type = type!.BaseType)
            {
                if (type!.Name == typeName || type.FullName == typeName) return component;
            }
        }
        return null;
    }

    /// <summary>
    /// T is only bound to be a reference type, which lets callers ask for an interface.
    /// </summary>
    public T? GetComponent<T>() where T : class
    {
        foreach (Component component in Components)
        {
            if (component is T match) return match;
        }
        return null;
    }

    public bool TryGetComponent(Type type, [NotNullWhen(true)] out Component? component) => (component = GetComponent(type)) is not null;

    public bool TryGetComponent<T>([NotNullWhen(true)] out T? component) where T : class => (component = GetComponent<T>()) is not null;

    public Component[] GetComponents(Type type)
    {
        List<Component> found = Scratch<Component>.Rent();
        AddComponentsTo(type, found);
        // The array is a copy, so a caller may add or remove components while going through it.
        return ToArray(found);
    }

    public T[] GetComponents<T>() where T : class
    {
        List<T> found = Scratch<T>.Rent();
        AddComponentsTo(found);
        return ToArray(found);
    }

    public void GetComponents<T>(List<T> results) where T : class
    {
        results.Clear();
        AddComponentsTo(results);
    }

    public void GetComponents(Type type, List<Component> results)
    {
        // Cleared even when the type is null, which leaves the caller with an empty list.
        results.Clear();
        AddComponentsTo(type, results);
    }

    public Component? GetComponentInChildren(Type type, bool inactive = false)
    {
        // An inactive object ends the search for its whole branch, as its children are not visited
        // either.
        if (!inactive && !_isActive) return null;
        if (GetComponent(type) is { } own) return own;
        // Depth first: with children A and B, everything below A is searched before B itself.
        foreach (Transform child in _transform.Children)
        {
            if (child.gameObject.GetComponentInChildren(type, inactive) is { } found) return found;
        }
        return null;
    }

    public T? GetComponentInChildren<T>(bool inactive = false) where T : class
    {
        if (!inactive && !_isActive) return null;
        if (GetComponent<T>() is { } own) return own;
        foreach (Transform child in _transform.Children)
        {
            if (child.gameObject.GetComponentInChildren<T>(inactive) is { } found) return found;
        }
        return null;
    }

    public Component[] GetComponentsInChildren(Type type, bool inactive = false)
    {
        List<Component> found = Scratch<Component>.Rent();
        AddComponentsInChildrenTo(type, inactive, found);
        return ToArray(found);
    }

    public T[] GetComponentsInChildren<T>(bool inactive = false) where T : class
    {
        List<T> found = Scratch<T>.Rent();
        AddComponentsInChildrenTo(inactive, found);
        return ToArray(found);
    }

    public void GetComponentsInChildren<T>(bool inactive, List<T> results) where T : class
    {
        results.Clear();
        AddComponentsInChildrenTo(inactive, results);
    }

    /// <summary>On this object or the nearest active one above it.</summary>
    public Component? GetComponentInParent(Type type)
    {
        // Starts at this object. An inactive one is passed over but the climb goes on, since an
        // object that is switched off can have an active parent.
        for (Transform? at = _transform; at is not null; at = at.parent)
        {
            if (at.gameObject._isActive && at.gameObject.GetComponent(type) is { } found) return found;
        }
        return null;
    }

    public T? GetComponentInParent<T>() where T : class
    {
        for (Transform? at = _transform; at is not null; at = at.parent)
        {
            if (at.gameObject._isActive && at.gameObject.GetComponent<T>() is { } found) return found;
        }
        return null;
    }

    internal void AddComponentsInChildrenTo(Type type, bool inactive, List<Component> found)
    {
        if (!inactive && !_isActive) return;
        AddComponentsTo(type, found);
        foreach (Transform child in _transform.Children) child.gameObject.AddComponentsInChildrenTo(type, inactive, found);
    }

    /// <summary>
    /// Broadcast gathers its receivers here, so the order of this walk is the order of its calls.
    /// </summary>
    internal void AddComponentsInChildrenTo<T>(bool inactive, List<T> found) where T : class
    {
        if (!inactive && !_isActive) return;
        AddComponentsTo(found);
        foreach (Transform child in _transform.Children) child.gameObject.AddComponentsInChildrenTo(inactive, found);
    }

    void AddComponentsTo(Type type, List<Component> found)
    {
        // Makes a null type give an empty result instead of an exception.
        if (type == null) return;
        foreach (Component component in Components)
        {
            if (type.IsInstanceOfType(component)) found.Add(component);
        }
    }

    void AddComponentsTo<T>(List<T> found) where T : class
    {
        foreach (Component component in Components)
        {
            if (component is T match) found.Add(match);
        }
    }

    static T[] ToArray<T>(List<T> scratch)
    {
        // The copy has to come before the return: a returned list may be rented again, so nobody
        // may use it afterwards.
        T[] result = scratch.ToArray();
        Scratch<T>.Return(scratch);
        return result;
    }
}
