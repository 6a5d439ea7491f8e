using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>On a pooled model: what its present user asked for and its template does not have. All that goes when the model goes back.</summary>
public sealed class LentComponents : Behaviour, ISpawnable
{
    readonly List<Component> _lent = [];

    /// <summary>The model's own component if it has one.</summary>
    public static T Lend<T>(GameObject model) where T : Component
    {
        if (model.TryGetComponent(out T? known)) return known;
        T made = model.AddComponent<T>();
        EngineUtils.RequireComponent<LentComponents>(model)!._lent.Add(made);
        return made;
    }

    public void OnDespawned()
    {
        // At once: the next user may come in this frame.
        foreach (Component part in _lent) DestroyImmediate(part);
        _lent.Clear();
    }
}
