using System.Collections.Generic;

namespace Engine;

/// <summary>The fingers on the screen. The first one down is the primary pointer until it is lifted.</summary>
sealed class TouchList
{
    readonly List<Touch> _touches = [];
    /// <summary>Lifted in the frame in which they came down: they end one frame later, so that both phases are seen.</summary>
    readonly List<Touch> _early = [];
    int? _primary;

    internal int Count => _touches.Count;
    internal Touch this[int index] => _touches[index];

    internal bool PrimaryWentDown { get; private set; }
    internal bool PrimaryCameUp { get; private set; }
    internal bool PrimaryHeld => _primary != null;

    /// <summary>Null without a change of the primary finger in this frame.</summary>
    internal Vector2? PrimaryPosition { get; private set; }

    internal void BeginFrame()
    {
        PrimaryWentDown = PrimaryCameUp = false;
        PrimaryPosition = null;
        _touches.RemoveAll(static touch => touch.phase is TouchPhase.Ended or TouchPhase.Canceled);
        for (int i = 0; i < _touches.Count; i++) _touches[i] = _touches[i] with { phase = TouchPhase.Stationary };
        foreach (var touch in _early) Replace(touch);
        _early.Clear();
    }

    internal void Apply(in Touch touch)
    {
        Follow(touch);
        int index = Find(touch.fingerId);
        if (touch.phase == TouchPhase.Began && index < 0) _touches.Add(touch);
        else if (index >= 0 && _touches[index].phase != TouchPhase.Began) _touches[index] = touch;
        else if (index >= 0 && touch.phase is TouchPhase.Ended or TouchPhase.Canceled) _early.Add(touch);
    }

    void Follow(in Touch touch)
    {
        if (touch.phase == TouchPhase.Began && _primary == null)
        {
            _primary = touch.fingerId;
            PrimaryWentDown = true;
        }
        if (touch.fingerId != _primary) return;
        PrimaryPosition = touch.position;
        if (touch.phase is not (TouchPhase.Ended or TouchPhase.Canceled)) return;
        _primary = null;
        PrimaryCameUp = true;
    }

    void Replace(in Touch touch)
    {
        int index = Find(touch.fingerId);
        if (index >= 0) _touches[index] = touch;
    }

    int Find(int finger) => _touches.FindIndex(touch => touch.fingerId == finger);
}

public enum TouchPhase { Began, Moved, Stationary, Ended, Canceled }

/// <summary>A finger on the screen; the position is in pixels from the bottom left.</summary>
public readonly record struct Touch(int fingerId, Vector2 position, TouchPhase phase);
