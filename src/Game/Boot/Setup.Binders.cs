using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace PlumeGame;

// Templates name classes by text; here the text becomes a component.
partial class Setup
{
    static readonly Dictionary<string, Type> BehaviourBinderTypeCache = [];

    /// <summary>Gives the component that was bound before. One that is bound now, the caller reads from the binder.</summary>
    public static Component? BehaviourBinderInit(BaseBehaviourBinder binder)
    {
        if (binder.instance != null) return binder.instance;
        if (FindBehaviour(binder.m_classOverride) is not { } type) return null;
        GameObject owner = binder.gameObject;
        bool wasActive = owner.activeSelf;
        if (wasActive) owner.SetActive(false);
        try
        {
            Component? found = owner.GetComponent(type);
            binder.instance = found != null ? found : owner.AddComponent(type) as Behaviour;
        }
        finally
        {
            if (wasActive) owner.SetActive(true);
        }
        return null;
    }

    /// <summary>A name may begin with that of its module.</summary>
    static Type? FindBehaviour(string name)
    {
        if (name.Length == 0) return null;
        if (BehaviourBinderTypeCache.TryGetValue(name, out Type? known)) return known;
        Type? type = Utils.FindType(name);
        if (type == null && name.IndexOf('.') is > 0 and int dot) type = Utils.FindType(name[(dot + 1)..], name[..dot]);
        if (type == null || !typeof(Behaviour).IsAssignableFrom(type)) return null;
        return BehaviourBinderTypeCache[name] = type;
    }

    /// <summary>What a template has switched off is meant to work on the object made from it.</summary>
    public static void FixingDynamicComponentOnPrefab(bool isNew, GameObject owner, Component? component)
    {
        if (component is Behaviour { enabled: false } behaviour) behaviour.enabled = true;
    }
}
