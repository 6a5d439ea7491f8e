/*
 * Plays the same random steps on a real screen of buttons and text fields and on a model that
 * applies each step at once, and compares the two after each frame. Choose makes the steps, and
 * Play hands them to Screen, which queues them as input until a Frame step runs the host, and to
 * Model, which changes its state straight away. Both describe themselves through Tell, so
 * comparing two strings decides. Screen.Click and Model.Release have the same effects, and a
 * change to one needs the same change in the other.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>
/// Long random sequences of what a player can do, several things in each frame, against a model that knows no frames: whatever falls into
/// one frame must end as if it had come one by one.
/// </summary>
public class InputSequenceTests
{
    const int Games = 400, Length = 60;

    enum Kind { Frame, Move, Press, Release, Click, Touch, Lift, Cancel, KeyDown, KeyUp, Letter }

    /// <summary>
    /// Number is read by Kind: a place for pointer and touch, with Number % 3 as the finger, an
    /// index into s_keys for keys, and the distance from 'p' for letters.
    /// </summary>
    readonly record struct Step(Kind Kind, int Number = 0)
    {
        public override string ToString() => Kind switch
        {
            Kind.KeyDown or Kind.KeyUp => $"{Kind} {s_keys[Number]}",
            Kind.Letter => $"{Kind} {(char)('p' + Number)}",
            Kind.Frame or Kind.Release => $"{Kind}",
            _ => $"{Kind} {Number}",
        };
    }

    static readonly int[] s_keys = [Key.Return, Key.Backspace, 'a'];

    [Fact]
    public void What_falls_into_one_frame_ends_as_if_it_had_come_one_by_one() => RandomSteps.Check(Games, Length, Choose, Play);

    static Step Choose(System.Random random)
    {
        int number = random.Next(Screen.Places);
        // Two in ten steps are frames, so on average four other steps fall between two of them.
        return random.Next(10) switch
        {
            0 or 1 => new Step(Kind.Frame),
            2 => new Step(Kind.Press, number),
            3 => new Step(random.Next(2) == 0 ? Kind.Release : Kind.Move, number),
            4 or 5 => new Step(Kind.Click, number),
            6 => new Step(random.Next(5) == 0 ? Kind.Cancel : random.Next(2) == 0 ? Kind.Touch : Kind.Lift, number),
            7 => new Step(Kind.KeyDown, number % s_keys.Length),
            8 => new Step(Kind.KeyUp, number % s_keys.Length),
            _ => new Step(Kind.Letter, number),
        };
    }

    /// <summary>Null when the screen and the model agree after each frame.</summary>
    static string? Play(IReadOnlyList<Step> steps)
    {
        using var screen = new Screen();
        var model = new Model();
        // The added frame has the steps after the last chosen one checked too.
        foreach (Step step in steps.Append(new Step(Kind.Frame)))
        {
            screen.Take(step);
            model.Take(step);
            if (step.Kind != Kind.Frame) continue;
            string seen = screen.Describe(), expected = model.Describe();
            if (seen != expected) return $"\n  {seen}\ninstead of\n  {expected}";
            // Only now may the model forget which keys and fingers are new, as Describe tells what
            // changed since the last frame.
            model.BeginFrame();
        }
        return null;
    }

    static string Tell(IEnumerable<string> heard, string first, string second, string focus, string keys, IEnumerable<int> fingers) =>
        $"heard {string.Join(' ', heard)}; texts '{first}' '{second}' {focus}; keys {keys}; fingers {string.Join(' ', fingers.Order())}";

    static string Edges(bool isDown, bool isHeld, bool isUp) => $"[{(isDown ? "v" : "")}{(isHeld ? "-" : "")}{(isUp ? "^" : "")}]";

    /// <summary>
    /// A row of things on a canvas; of those at one place the later one lies on top. 0 does nothing, 1 switches the button of 0,
    /// 2 the object of 3, which fails, 4 puts 0 on the next place, 5 destroys itself. 6 and 7 are text fields: Return in the first one leads to the second
    /// one, which takes three letters.
    /// </summary>
    sealed class Screen : IDisposable
    {
        internal const int Places = 8, LongestText = 3;

        readonly HeadlessHost _host = TestHost.Get();
        readonly Stage _stage = new();
        readonly Image[] _things = new Image[Places];
        readonly InputField[] _fields;
        readonly List<string> _heard = [];
        int _place;

        internal Screen()
        {
            _stage.Add<EventSystem>();
            Transform canvas = _stage.Add<Canvas>().transform;
            for (int i = 0; i < Places; i++)
            {
                // A copy for each round: the lambda would otherwise see the loop variable as it is
                // after the loop, 8 for each button.
                int number = i;
                _things[i] = UiStage.Add<Image>(canvas, $"{i}", new Vector2(80, 80));
                Put(i, i);
                if (i < 6) _things[i].gameObject.AddComponent<Button>().onClick.AddListener(() => Click(number));
            }
            _fields = [.. _things[6..].Select(static thing => thing.gameObject.AddComponent<InputField>())];
            _fields[1].characterLimit = LongestText;
            for (int i = 0; i < 2; i++)
            {
                int number = i;
                _fields[i].onSubmit.AddListener(text => _heard.Add($"{number} '{text}'"));
            }
            _fields[0].onSubmit.AddListener(_ => _fields[1].ActivateInputField());
            // The origin lies on none of the things, just as the model starts with its pointer
            // nowhere.
            _host.Input.PointerMove(default);
            _host.Step(0.02);
        }

        public void Dispose()
        {
            // Whatever is still held.
            for (int i = 0; i < Places; i++) _host.Input.Touch(i, TouchPhase.Canceled, default);
            foreach (int key in s_keys) _host.Input.KeyUp(key);
            _host.Input.PointerUp();
            _stage.Dispose();
            _host.Step(0.02);
            _host.Step(0.02);
        }

        /// <summary>
        /// Places lie 100 apart and things are 80 wide, so neighbours never overlap: place 0 spans
        /// 150 to 230, and place 1 begins at 250.
        /// </summary>
        static Vector2 Middle(int place) => new(190 + place * 100, 360);

        void Put(int thing, int place) => _things[thing].rectTransform.anchoredPosition = Middle(place) - new Vector2(640, 360);

        void Click(int thing)
        {
            // Noted before anything else, so that a click on 3 is heard although it throws. The
            // input queued after it still has to take effect.
            _heard.Add($"{thing}");
            Button first = _things[0].GetComponent<Button>()!;
            if (thing == 1) first.enabled = !first.enabled;
            if (thing == 2) _things[3].gameObject.SetActive(!_things[3].gameObject.activeSelf);
            if (thing == 3) throw new InvalidOperationException("As it shall.");
            if (thing == 4) Put(0, _place = (_place + 1) % Places);
            if (thing == 5) EngineObject.Destroy(_things[5].gameObject);
        }

        internal void Take(Step step)
        {
            InputQueue input = _host.Input;
            int finger = step.Number % 3;
            switch (step.Kind)
            {
                case Kind.Frame: _host.Step(0.02); break;
                case Kind.Move: input.PointerMove(Middle(step.Number)); break;
                case Kind.Press or Kind.Click:
                    input.PointerMove(Middle(step.Number));
                    input.PointerDown();
                    if (step.Kind == Kind.Click) input.PointerUp();
                    break;
                case Kind.Release: input.PointerUp(); break;
                case Kind.Touch: input.Touch(finger, TouchPhase.Began, Middle(step.Number)); break;
                case Kind.Lift: input.Touch(finger, TouchPhase.Ended, Middle(step.Number)); break;
                case Kind.Cancel: input.Touch(finger, TouchPhase.Canceled, Middle(step.Number)); break;
                case Kind.KeyDown: input.KeyDown(s_keys[step.Number]); break;
                case Kind.KeyUp: input.KeyUp(s_keys[step.Number]); break;
                case Kind.Letter: input.Type($"{(char)('p' + step.Number)}"); break;
            }
        }

        internal string Describe()
        {
            string focus = string.Concat(_fields.Select(static field => field.isFocused ? "*" : "-"));
            string keys = string.Concat(s_keys.Select(static key => Edges(Input.GetKeyDown(key), Input.GetKey(key), Input.GetKeyUp(key))));
            var touches = Enumerable.Range(0, Input.touchCount).Select(Input.GetTouch);
            var fingers = touches.Where(static touch => touch.phase is not (TouchPhase.Ended or TouchPhase.Canceled)).Select(static touch => touch.fingerId);
            return Tell(_heard, _fields[0].text, _fields[1].text, focus, keys, fingers);
        }
    }

    sealed class Model
    {
        readonly List<string> _heard = [];
        readonly string[] _texts = ["", ""];
        readonly int[] _places = [0, 1, 2, 3, 4, 5, 6, 7];
        /// <summary>
        /// _gone holds the things that are hidden or destroyed, _new the fingers that came down
        /// since the last frame, even if they have left again.
        /// </summary>
        readonly HashSet<int> _gone = [], _fingers = [], _new = [];
        /// <summary>
        /// What lay under each pointer when it went down, -1 for nothing. The key is the finger, or
        /// -1 for the mouse.
        /// </summary>
        readonly Dictionary<int, int> _pressed = [];
        /// <summary>Keys that are held, and whether they went down for a text field.</summary>
        readonly Dictionary<int, bool> _held = [];
        readonly HashSet<int> _down = [], _up = [];
        /// <summary>
        /// _isStray is set when a key repeats that went down outside the fields. Letters are then
        /// dropped until a key goes up or a fresh one goes down.
        /// </summary>
        bool _isFirstOff, _isStray;
        int _focus = -1, _pointer = -1;

        internal void BeginFrame()
        {
            _down.Clear();
            _up.Clear();
            _new.Clear();
        }

        internal void Take(Step step)
        {
            int finger = step.Number % 3;
            switch (step.Kind)
            {
                case Kind.Move: _pointer = step.Number; break;
                case Kind.Press or Kind.Click:
                    _pointer = step.Number;
                    Press(-1, _pointer);
                    if (step.Kind == Kind.Click) Release(-1, _pointer);
                    break;
                case Kind.Release: Release(-1, _pointer); break;
                case Kind.Touch:
                    Press(finger, step.Number);
                    _fingers.Add(finger);
                    _new.Add(finger);
                    break;
                case Kind.Lift or Kind.Cancel:
                    if (step.Kind == Kind.Lift) Release(finger, step.Number);
                    _pressed.Remove(finger);
                    _fingers.Remove(finger);
                    break;
                case Kind.KeyDown: KeyDown(step.Number); break;
                case Kind.KeyUp:
                    // A release is told only for a key that went down outside the fields. An up
                    // without a down finds nothing in _held and is not told.
                    if (_held.Remove(step.Number, out bool isTyping) && !isTyping) _up.Add(step.Number);
                    _isStray = false;
                    break;
                case Kind.Letter:
                    if (_focus < 0 || _isStray || (_focus == 1 && _texts[1].Length == Screen.LongestText)) break;
                    _texts[_focus] += (char)('p' + step.Number);
                    break;
            }
        }

        int Find(int place)
        {
            // Goes from the topmost thing at the place downwards, past those that are gone. It
            // stops at 0, since a search from index -1 would throw. With 3 hidden and 0 moved to
            // place 3, it finds 3 first and then 0.
            int found = Array.FindLastIndex(_places, at => at == place);
            while (found >= 0 && _gone.Contains(found)) found = found == 0 ? -1 : Array.FindLastIndex(_places, found - 1, at => at == place);
            return found == 0 && _isFirstOff ? -1 : found;
        }

        void Press(int pointer, int place)
        {
            int thing = Find(place);
            _pressed[pointer] = thing;
            // A press anywhere but on the focused field takes the focus at once, while a click
            // gives it only at the release. Field 0 is thing 6, hence the 6.
            if (_focus >= 0 && thing != _focus + 6) _focus = -1;
        }

        void Release(int pointer, int place)
        {
            // A click needs the same thing on top at press and release. Moving away, or the thing
            // going in between, makes it none, and so does a release without a press.
            if (!_pressed.Remove(pointer, out int thing) || thing < 0 || Find(place) != thing) return;
            if (thing >= 6)
            {
                _focus = thing - 6;
                return;
            }
            _heard.Add($"{thing}");
            if (thing == 1) _isFirstOff = !_isFirstOff;
            // Remove tells whether 3 was gone: if so it is back now, if not it goes.
            if (thing == 2 && !_gone.Remove(3)) _gone.Add(3);
            if (thing == 4) _places[0] = (_places[0] + 1) % Screen.Places;
            if (thing == 5) _gone.Add(5);
        }

        void KeyDown(int key)
        {
            // The first press settles whom the key is for, and repeats keep that: a key held from
            // before stays outside even when a field has got the focus meanwhile.
            bool isRepeat = !_held.TryAdd(key, _focus >= 0);
            _isStray = isRepeat && !_held[key];
            if (!_held[key])
            {
                if (!isRepeat) _down.Add(key);
                return;
            }
            if (_focus < 0) return;
            if (s_keys[key] == Key.Backspace && _texts[_focus].Length > 0) _texts[_focus] = _texts[_focus][..^1];
            // Backspace may repeat, but not Return: held down in the first field, it would
            // otherwise submit the second one as well.
            if (s_keys[key] != Key.Return || isRepeat) return;
            _heard.Add($"{_focus} '{_texts[_focus]}'");
            _focus = _focus == 0 ? 1 : -1;
        }

        internal string Describe()
        {
            string focus = $"{(_focus == 0 ? "*" : "-")}{(_focus == 1 ? "*" : "-")}";
            // A held key is told only while no field has the focus, and only if it went down
            // outside one. What _down and _up hold is told whatever the focus is by then.
            bool IsHeard(int key) => _focus < 0 && _held.TryGetValue(key, out bool isTyping) && !isTyping;
            string keys = string.Concat(Enumerable.Range(0, s_keys.Length).Select(key => Edges(_down.Contains(key), IsHeard(key), _up.Contains(key))));
            // A finger that came and left within one frame is still seen in that frame, hence the
            // union.
            return Tell(_heard, _texts[0], _texts[1], focus, keys, _fingers.Union(_new));
        }
    }
}
