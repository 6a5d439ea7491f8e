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

    internal void BeginFrame()
    {
        PrimaryWentDown = PrimaryCameUp = false;
        _touches.RemoveAll(static touch => IsOver(touch));
        for (int i = 0; i < _touches.Count; i++) _touches[i] = _touches[i] with { phase = TouchPhase.Stationary };
        foreach (var touch in _early) _touches[Find(touch.fingerId)] = touch;
        _early.Clear();
    }

    /// <summary>True for the primary finger.</summary>
    internal bool Apply(in Touch touch)
    {
        int index = Find(touch.fingerId);
        if (touch.phase == TouchPhase.Began) Begin(touch, index);
        else if (index >= 0 && !IsOver(_touches[index])) Change(touch, index);
        return Follow(touch);
    }

    /// <summary>A finger that is back within the frame has not left the screen.</summary>
    void Begin(in Touch touch, int index)
    {
        int finger = touch.fingerId;
        _early.RemoveAll(early => early.fingerId == finger);
        if (index >= 0) _touches[index] = touch;
        else _touches.Add(touch);
    }

    void Change(in Touch touch, int index)
    {
        if (_touches[index].phase != TouchPhase.Began) _touches[index] = touch;
        else if (IsOver(touch)) _early.Add(touch);
        else _touches[index] = touch with { phase = TouchPhase.Began };
    }

    bool Follow(in Touch touch)
    {
        if (touch.phase == TouchPhase.Began && _primary == null)
        {
            _primary = touch.fingerId;
            PrimaryWentDown = true;
        }
        if (touch.fingerId != _primary) return false;
        if (!IsOver(touch)) return true;
        _primary = null;
        PrimaryCameUp = true;
        return true;
    }

    static bool IsOver(in Touch touch) => touch.phase is TouchPhase.Ended or TouchPhase.Canceled;

    int Find(int finger) => _touches.FindIndex(touch => touch.fingerId == finger);
}

public enum TouchPhase { Began, Moved, Stationary, Ended, Canceled }

/// <summary>A finger on the screen; the position is in pixels from the bottom left.</summary>
public readonly record struct Touch(int fingerId, Vector2 position, TouchPhase phase);
