using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Finds what the pointer meets. Down and up on the same object is a click, which the nearest component at or above it that has the
/// method OnPointerClick(PointerEvent) gets.
/// </summary>
public sealed partial class EventSystem : Behaviour
{
    const string ClickMethod = "OnPointerClick";

    static readonly List<EventSystem> s_enabled = [];

    GameObject? _pressed;

    public static EventSystem? current => s_enabled.Count > 0 ? s_enabled[0] : null;

    internal override void EngineEnable() => s_enabled.Add(this);
    internal override void EngineDisable() => s_enabled.Remove(this);

    /// <summary>Everything under the pointer, the uppermost first.</summary>
    public void CastAll(PointerEvent pointer, List<GameObject> hits)
    {
        hits.Clear();
        PointerHits.Find(pointer.position, hits);
        pointer.hit = hits.Count > 0 ? hits[0] : null;
    }

    /// <summary>The object that would take a click on this one; null for none.</summary>
    public static GameObject? FindClickHandler(GameObject? target) => FindHandler(target)?.gameObject;

    /// <summary>Sends the click; false when nothing takes it.</summary>
    public bool Click(GameObject? target, PointerEvent pointer)
    {
        if (FindHandler(target) is not { } handler) return false;
        handler.gameObject.SendMessage(ClickMethod, pointer);
        return true;
    }

    void Update()
    {
        if (!ReferenceEquals(current, this) || !(Input.GetPointerDown() || Input.GetPointerUp())) return;
        var pointer = new PointerEvent(Input.pointerPosition);
        CastAll(pointer, pointer.Hits);
        GameObject? handler = FindHandler(pointer.hit)?.gameObject;
        if (Input.GetPointerDown()) _pressed = handler;
        if (!Input.GetPointerUp()) return;
        GameObject? pressed = _pressed;
        _pressed = null;
        if (handler != null && ReferenceEquals(pressed, handler)) Click(handler, pointer);
    }

    static Component? FindHandler(GameObject? target)
    {
        for (Transform? at = target != null ? target.transform : null; at is not null; at = at.parent)
        {
            foreach (Component component in at.gameObject.Components)
            {
                if (component.TakesPart && component.Class.FindMessage(ClickMethod) != null) return component;
            }
        }
        return null;
    }
}
