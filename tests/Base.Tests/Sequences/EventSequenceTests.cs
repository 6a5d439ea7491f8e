/*
 * Compares BetterEvent with a simple model under the same sequences of steps. Subject.Compare
 * plays each sequence on both; Called reports a listener and is where further steps can run, so
 * joins, leaves and raises may nest inside a raise. The model spells out the expected rules in
 * plain list operations.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

/// <summary>Listeners that join, leave and raise the event again while it is being raised.</summary>
public class EventSequenceTests
{
    sealed class Event : Subject
    {
        readonly Action[] _listeners;
        BetterEvent _event;

        /// <summary>
        /// The delegates are made once, so that leaving passes the very one that joined.
        /// </summary>
        internal Event() => _listeners = [.. Enumerable.Range(0, Items).Select(item => (Action)(() => Called(item)))];

        protected override void Do(string action, int item)
        {
            switch (action)
            {
                case "join": _event += _listeners[item]; break;
                case "leave": _event -= _listeners[item]; break;
                case "raise": _event.Invoke(); break;
                case "raise a copy":
                    BetterEvent copy = _event;
                    copy.Invoke();
                    break;
            }
        }
    }

    sealed class Model : Subject
    {
        sealed record Entry(int Item);

        readonly List<Entry> _entries = [];
        int _passes;

        protected override void Do(string action, int item)
        {
            if (action == "join") _entries.Add(new Entry(item));
            else if (action != "leave") Raise();
            else if (_passes > 0) _entries.RemoveAll(entry => entry.Item == item);
            else _entries.Remove(new Entry(item));
        }

        void Raise()
        {
            _passes++;
            // The snapshot keeps listeners that join during the raise out of it. The check by
            // reference skips those that have left, even if the same item has joined again with an
            // equal entry.
            foreach (Entry entry in _entries.ToArray())
            {
                if (_entries.Exists(other => ReferenceEquals(other, entry))) Called(entry.Item);
            }
            // A count and not a flag, because the end of a nested raise must not end the outer
            // one.
            _passes--;
        }
    }

    [Fact]
    public void Listeners_come_and_go_while_they_are_called() => Subject.Compare(
        ["join", "leave", "raise", "raise a copy"], static steps => new Model().Play(steps), static steps => new Event().Play(steps));
}
