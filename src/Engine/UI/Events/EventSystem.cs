using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// Finds what the pointer meets. Down and up on the same object is a click, which the nearest object at or above it gets that has a component with the
/// method OnPointerClick(PointerEvent). Each finger clicks by itself.
/// </summary>
public sealed class EventSystem : Behaviour
{
    const string ClickMethod = "OnPointerClick";

    static readonly List<EventSystem> s_enabled = [];

    /// <summary>What would take the click of each finger that is down, and of the mouse, which has no finger's number.</summary>
    static readonly List<(int? Finger, GameObject Target)> s_pressed = [];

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
    public static GameObject? FindClickHandler(GameObject? target)
    {
        for (Transform? at = target != null ? target.transform : null; at is not null; at = at.parent)
        {
            foreach (Component component in at.gameObject.Components)
            {
                if (TakesClicks(component)) return at.gameObject;
            }
        }
        return null;
    }

    /// <summary>Sends the click; false when nothing takes it.</summary>
    public bool Click(GameObject? target, PointerEvent pointer)
    {
        if (FindClickHandler(target) is not { } handler) return false;
        List<Component> receivers = Scratch<Component>.Rent();
        receivers.AddRange(handler.Components);
        foreach (Component receiver in receivers)
        {
            // The one before may have switched it off.
            if (TakesClicks(receiver)) Send(pointer, receiver);
        }
        Scratch<Component>.Return(receivers);
        return true;
    }

    internal static void Press(int? finger, Vector2 position)
    {
        Forget(finger);
        GameObject? target = current is { } events ? FindClickHandler(events.Cast(position).hit) : null;
        if (Input.keyFocus is InputField field && field.gameObject != target) field.DeactivateInputField();
        if (target != null) s_pressed.Add((finger, target));
    }

    /// <param name="isClick">False when the system took the finger away.</param>
    internal static void Release(int? finger, Vector2 position, bool isClick)
    {
        if (Forget(finger) is not { } pressed || !isClick || current is not { } events) return;
        PointerEvent pointer = events.Cast(position);
        if (ReferenceEquals(FindClickHandler(pointer.hit), pressed)) events.Click(pressed, pointer);
    }

    static GameObject? Forget(int? finger)
    {
        int index = s_pressed.FindIndex(press => press.Finger == finger);
        if (index < 0) return null;
        GameObject pressed = s_pressed[index].Target;
        s_pressed.RemoveAt(index);
        return pressed;
    }

    static bool TakesClicks(Component component) =>
        component.TakesPart && component.Class.FindMessage(ClickMethod) is { } click
        && (click.Parameter == null || click.Parameter.IsAssignableFrom(typeof(PointerEvent)));

    static void Send(PointerEvent pointer, Component receiver)
    {
        try
        {
            receiver.Class.FindMessage(ClickMethod)!.Call(receiver, pointer);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, receiver, ClickMethod);
        }
    }

    PointerEvent Cast(Vector2 position)
    {
        var pointer = new PointerEvent(position);
        CastAll(pointer, pointer.Hits);
        return pointer;
    }
}
