/*
 * Polls eight keys each frame and packs them into a mask of directions and a mask of buttons. In
 * both, the plain bit of a key means held, the bit shifted by Down means pressed in this frame,
 * and the one shifted by Up means released in it. Update compares the masks with those of the
 * frame before and raises an event only on a difference. One flag for each pair of opposite
 * directions remembers which key was pressed last.
 */
using System;
using Engine;
using static ZUVovadar.SimpleInput;
using Button = ZUVovadar.SimpleInput.Button;

namespace ZUVovadar;

/// <summary>Makes a game pad of some keys. Of two opposite ones the one that was pressed last counts.</summary>
public sealed class GOU_SimpleInput : Behaviour
{
    [Stored] Key m_up, m_down, m_left, m_right, m_forward, m_back, m_a, m_b;
    [Stored] EngineEvent_OnDirectionChanged m_onDirectionChanged = new();
    [Stored] EngineEvent_OnButtonChanged m_onButtonChanged = new();
    /// <summary>
    /// True when right, down or forward was pressed last in its pair, false for left, up or back.
    /// </summary>
    bool _rightFirst, _bottomFirst, _forwardFirst;
    Direction _directions;
    Button _buttons;

    /// <summary>One that is given by its letter, or by one or two numbers.</summary>
    public struct Key
    {
        public string? character;
        public int code, code2;
        public string? webEventKey, webEventKey2;

        public readonly bool valid => code != 0 || code2 != 0 || !string.IsNullOrEmpty(character);

        /// <summary>
        /// Only the first character counts, and its lower-case code serves as the key number: "W"
        /// gives 119.
        /// </summary>
        readonly int Letter => string.IsNullOrEmpty(character) ? 0 : char.ToLowerInvariant(character[0]);

        public readonly bool IsTriggered() => IsDown(code) || IsDown(code2) || IsDown(Letter);
        public readonly bool IsUntriggered() => IsUp(code) || IsUp(code2) || IsUp(Letter);
        public readonly bool IsPressed() => IsHeld(code) || IsHeld(code2) || IsHeld(Letter);

        /// <summary>
        /// 0 stands for no key, so the engine is not asked about it.
        /// </summary>
        static bool IsDown(int key) => key != 0 && Engine.Input.GetKeyDown(key);
        static bool IsUp(int key) => key != 0 && Engine.Input.GetKeyUp(key);
        static bool IsHeld(int key) => key != 0 && Engine.Input.GetKey(key);
    }

    public event Action<Direction> onDirectionChanged { add => m_onDirectionChanged.AddListener(value); remove => m_onDirectionChanged.RemoveListener(value); }
    public event Action<Button> onButtonChanged { add => m_onButtonChanged.AddListener(value); remove => m_onButtonChanged.RemoveListener(value); }

    /// <summary>To the right, up and forward, each -1 to 1.</summary>
    public Vector3Int direction => new(Sign(Direction.Right, Direction.Left), Sign(Direction.Up, Direction.Down), Sign(Direction.Foward, Direction.Back));

    public string _directionMask => Convert.ToString((int)_directions, 2);
    public string _buttonMask => Convert.ToString((int)_buttons, 2);

    public void ResetKeys()
    {
        (m_up, m_down) = (new Key { code = Engine.Key.Up, character = "W" }, new Key { code = Engine.Key.Down, character = "S" });
        (m_left, m_right) = (new Key { code = Engine.Key.Left, character = "A" }, new Key { code = Engine.Key.Right, character = "D" });
        (m_forward, m_back) = (new Key { code = 'q', character = "Q" }, new Key { code = 'z', character = "Z" });
        (m_a, m_b) = (new Key { code = ' ' }, new Key { code = 'b', character = "B" });
    }

    /// <summary>The masks of this frame.</summary>
    public void _Update(out Direction dirMask, out Button btnMask)
    {
        // When both keys of a pair go down in the same frame, the later one here wins.
        int directions = Changes(m_left, Direction.Left, ref _rightFirst, false) | Changes(m_right, Direction.Right, ref _rightFirst, true)
            | Changes(m_down, Direction.Down, ref _bottomFirst, true) | Changes(m_up, Direction.Up, ref _bottomFirst, false)
            | Changes(m_forward, Direction.Foward, ref _forwardFirst, true) | Changes(m_back, Direction.Back, ref _forwardFirst, false);
        // Has to follow the calls above, which set the flags that are read here. A pair yields one
        // held bit at most, while the pressed and released bits of both its keys stay in the mask.
        directions |= Held(_rightFirst, m_right, Direction.Right, m_left, Direction.Left) | Held(_bottomFirst, m_down, Direction.Down, m_up, Direction.Up)
            | Held(_forwardFirst, m_forward, Direction.Foward, m_back, Direction.Back);
        // Buttons have no opposites, so both can be held at once.
        int buttons = Changes(m_a, (int)Button.A) | Changes(m_b, (int)Button.B) | (m_a.IsPressed() ? (int)Button.A : 0) | (m_b.IsPressed() ? (int)Button.B : 0);
        (dirMask, btnMask) = ((Direction)directions, (Button)buttons);
    }

    void Awake()
    {
        // A single valid key is enough to keep the stored set, and keys left empty then stay
        // without effect.
        if (!(m_up.valid || m_down.valid || m_left.valid || m_right.valid || m_forward.valid || m_back.valid || m_a.valid || m_b.valid)) ResetKeys();
    }

    void Update()
    {
        _Update(out Direction directions, out Button buttons);
        // A key pressed in frame 10 and released in frame 13 raises four events: pressed and held
        // in 10, held alone in 11, released in 13, and nothing in 14.
        if (directions != _directions)
        {
            // Stored before the event, so that a listener that reads direction gets the new value.
            _directions = directions;
            m_onDirectionChanged.Invoke(directions);
        }
        if (buttons == _buttons) return;
        _buttons = buttons;
        m_onButtonChanged.Invoke(buttons);
    }

    /// <summary>Tells that all keys came up: listeners would go on with what was held.</summary>
    void OnDisable()
    {
        // Keeps the held bits alone; moved up by Up below, they report just those keys as
        // released. The fields are cleared before the events, so listeners already read a
        // direction of zero.
        int directions = (int)_directions & Mask, buttons = (int)_buttons & Mask;
        (_rightFirst, _bottomFirst, _forwardFirst, _directions, _buttons) = (false, false, false, 0, 0);
        if (directions != 0) m_onDirectionChanged.Invoke((Direction)(directions << Up));
        if (buttons != 0) m_onButtonChanged.Invoke((Button)(buttons << Up));
    }

    /// <summary>
    /// Looks at held bits only, so in the frame of its release a direction already counts as 0.
    /// </summary>
    int Sign(Direction more, Direction less) => ((_directions & more) != 0 ? 1 : 0) - ((_directions & less) != 0 ? 1 : 0);

    static int Changes(in Key key, int bit) => key.IsTriggered() ? bit << Down : key.IsUntriggered() ? bit << Up : 0;

    static int Changes(in Key key, Direction direction, ref bool isFirst, bool whenPressed)
    {
        // A release leaves the flag alone; Held copes with that by checking which keys are down.
        if (key.IsTriggered()) isFirst = whenPressed;
        return Changes(key, (int)direction);
    }

    /// <summary>One of two opposite directions.</summary>
    static int Held(bool isFirst, in Key key, Direction direction, in Key opposite, Direction other)
    {
        // With left held and right pressed after it, the flag is true and Right is given. When
        // right comes up, only left is held, so Left returns without a new press.
        bool isHeld = key.IsPressed(), isOtherHeld = opposite.IsPressed();
        return (int)(isHeld && (isFirst || !isOtherHeld) ? direction : isOtherHeld ? other : Direction.None);
    }
}
