using System;
using Engine;
using Morvek.Base;

namespace Game.UI;

/// <summary>Takes a click, and lets whatever lies below have it too.</summary>
public sealed class UIPenetrationEventHandler : Behaviour
{
    public Action? OnClick;

    public void OnClickSet(Action? action) => OnClick = action;

    void OnPointerClick(PointerEvent pointer)
    {
        OnClick?.Invoke();
        Debug.Log("OnPointerClick");
        if (EventSystem.current is not { } events) return;
        using GlobalBuffer<GameObject> hits = GlobalBuffer<GameObject>.Get();
        events.CastAll(pointer, hits);
        // Pictures of this object may lie over others of it; only what lies below all of them gets the click, or it could come back for ever.
        int mine = hits.Count - 1;
        while (mine >= 0 && EventSystem.FindClickHandler(hits[mine]) != gameObject) mine--;
        if (mine >= 0 && mine + 1 < hits.Count) events.Click(hits[mine + 1], pointer);
    }
}
