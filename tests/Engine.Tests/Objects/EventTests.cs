/*
 * Checks events whose listeners are stored as a target and a method name, next to listeners added
 * as delegates, and messages that are broadcast. The tests hang Ringer components on one object,
 * raise an event and read the text that the called methods append to Heard, so both the choice and
 * the order of calls show. Several tests build circles or long chains, where the raising itself
 * has to stop. Dispose destroys the object and with it the components and children a test gave it.
 */
using System;

namespace Engine.Tests.Objects;

public sealed class EventTests : IDisposable
{
    readonly GameObject _object = new("Bell");

    public void Dispose() => EngineObject.DestroyImmediate(_object);

    [Fact]
    public void Stored_listeners_are_called_first_and_follow_a_copy()
    {
        var ringer = _object.AddComponent<Ringer>();
        // Without an argument setting the method gets the value the event is raised with. Integer
        // hands over numberValue instead, here 3, and None calls a method without parameters.
        ringer.OnRing.Add(new StoredListener { target = ringer, method = "Hear" });
        ringer.OnRing.Add(new StoredListener { target = ringer, method = "Count", argument = ListenerArgument.Integer, numberValue = 3 });
        ringer.OnRing.Add(new StoredListener { target = ringer, method = "Rest", argument = ListenerArgument.None });
        ringer.OnRing.AddListener(text => ringer.Heard += $" added:{text}");

        // The stored targets that meant ringer mean the copy afterwards, so ringer hears nothing.
        // The added delegate is not copied, and Heard starts empty because it is not stored.
        Ringer copy = EngineObject.Instantiate(ringer);
        copy.OnRing.Invoke("a");
        Assert.Equal((" hear:a count:3 rest", "", 3), (copy.Heard, ringer.Heard, copy.OnRing.storedListenerCount));

        ringer.OnRing.Invoke("b");
        // Takes away only what AddListener added; the three stored listeners still answer to "c".
        ringer.OnRing.RemoveAllListeners();
        ringer.OnRing.Invoke("c");
        Assert.Equal(" hear:b count:3 rest added:b hear:c count:3 rest", ringer.Heard);
        EngineObject.DestroyImmediate(copy.gameObject);
    }

    [Fact]
    public void A_stored_method_with_a_result_is_called_and_one_that_does_not_fit_is_left_out()
    {
        var ringer = _object.AddComponent<Ringer>();
        var bell = new EngineEvent();
        bell.Add(new StoredListener { target = ringer, method = "Echo" });
        bell.Invoke();
        Assert.Equal(" echo", ringer.Heard);
        // So a scene refers to an object.
        var other = new EngineEvent();
        // The target is the transform, which has no method Rest; the call still reaches the Ringer
        // on the same object.
        other.Add(new StoredListener { target = _object.transform, method = "Rest" });
        other.Invoke();
        Assert.Equal(" echo rest", ringer.Heard);
        ringer.Heard = " echo";

        // Judge leaves no trace in Heard, so what the check shows is that Hear, which comes after
        // it, is still reached.
        ringer.OnRing.Add(new StoredListener { target = ringer, method = "Judge" });
        ringer.OnRing.Add(new StoredListener { target = ringer, method = "Hear" });
        ringer.OnRing.Invoke("a");
        Assert.Equal(" echo hear:a", ringer.Heard);
    }

    [Fact]
    public void A_stored_method_that_takes_a_wider_value_keeps_the_others_from_nothing()
    {
        var ringer = _object.AddComponent<Ringer>();
        // An int would convert to the double of Weigh or the object of Keep, but neither is
        // called. The missing name is passed over too, and only Count, which takes exactly an int,
        // answers.
        foreach (string? method in new[] { "Weigh", "Keep", null, "Count" }) ringer.OnCount.Add(new StoredListener { target = ringer, method = method! });
        ringer.OnCount.Invoke(2);
        Assert.Equal(" count:2", ringer.Heard);
    }

    [Fact]
    public void Messages_that_lead_in_a_circle_come_to_an_end()
    {
        Ringer first = _object.AddComponent<Ringer>(), second = _object.AddComponent<Ringer>();
        // Pass broadcasts the same message again to the object it came from, so without an end to
        // the nesting neither component would reach the line that sets Heard.
        _object.Broadcast("Pass");
        Assert.Equal((" passed", " passed"), (first.Heard, second.Heard));
    }

    [Fact]
    public void Stored_listeners_end_with_their_target_also_while_the_event_is_raised()
    {
        Ringer first = _object.AddComponent<Ringer>(), second = _object.AddComponent<Ringer>();
        var bell = new EngineEvent<string>();
        bell.Add(new StoredListener { target = first, method = "Hear" });
        // The second listener destroys the target of the third while the event is being raised, so
        // Rest must not run. Once first is destroyed as well, raising "b" changes nothing.
        bell.Add(new StoredListener { target = first, method = "Silence", argument = ListenerArgument.Object, objectValue = second });
        bell.Add(new StoredListener { target = second, method = "Rest", argument = ListenerArgument.None });
        bell.Invoke("a");
        EngineObject.DestroyImmediate(first);
        bell.Invoke("b");
        Assert.Equal((" hear:a", ""), (first.Heard, second.Heard));
    }

    /// <summary>It used to end the process, or, with two ways round, to take for ever.</summary>
    [Fact]
    public void Events_that_lead_in_a_circle_come_to_an_end()
    {
        var ringer = _object.AddComponent<Ringer>();
        // Two listeners that both raise the event again double the calls with each level, so a
        // limit on depth alone could still mean a vast number of calls.
        for (int i = 0; i < 2; i++) ringer.OnRing.Add(new StoredListener { target = ringer, method = "RingAgain" });
        // The second round shows that the limit is not used up by the first.
        for (int round = 0; round < 2; round++)
        {
            ringer.Heard = "";
            ringer.OnRing.Invoke("a");
            // Each call appends one character, so the length is the number of calls: some nesting
            // is allowed, but it is bounded.
            Assert.InRange(ringer.Heard.Length, 100, 1000);
        }
    }

    /// <summary>None leads back to itself, but all together used to take more stack than there is.</summary>
    [Fact]
    public void A_long_chain_of_events_comes_to_an_end()
    {
        Ringer first = _object.AddComponent<Ringer>(), last = first;
        first.OnRing.Add(new StoredListener { target = first, method = "Hear" });
        for (int i = 0; i < 80000; i++)
        {
            // Sets the parent of the transform the new object already has, so that Dispose reaches
            // the whole chain.
            var next = new GameObject { transform = { parent = _object.transform } }.AddComponent<Ringer>();
            for (int way = 0; way < 2; way++) last.OnRing.Add(new StoredListener { target = next, method = "RingAgain" });
            last = next;
        }
        first.OnRing.Invoke("a");
        first.OnRing.Invoke("b");
        // The chain is given up before its last link, yet first hears both calls, so giving up
        // once does not block the next raising.
        Assert.Equal((" hear:a hear:b", ""), (first.Heard, last.Heard));
    }

    [Fact]
    public void What_a_listener_throws_reaches_the_caller()
    {
        var bell = new EngineEvent<int, string>();
        bell.AddListener((_, text) => throw new InvalidOperationException(text));
        Assert.Equal("loud", Assert.Throws<InvalidOperationException>(() => bell.Invoke(1, "loud")).Message);
    }

    sealed class TextEvent : EngineEvent<string>;

    sealed class Ringer : Behaviour
    {
        public TextEvent OnRing = new();
        /// <summary>
        /// Not stored, just as Heard, so neither is carried over to a copy.
        /// </summary>
        [NotStored] public readonly EngineEvent<int> OnCount = new();
        [NotStored] public string Heard = "";

        void Hear(string text) => Heard += $" hear:{text}";
        void Count(int number) => Heard += $" count:{number}";
        /// <summary>
        /// Appends before raising the event again, so a call counts even if the nested one is cut
        /// off.
        /// </summary>
        void RingAgain(string text)
        {
            Heard += text;
            OnRing.Invoke(text);
        }

        void Weigh(double weight) => Heard += $" weigh:{weight}";
        void Keep(object thing) => Heard += $" keep:{thing}";

        /// <summary>
        /// Assigns instead of appending, so the result does not depend on how often the message
        /// came round.
        /// </summary>
        void Pass()
        {
            Broadcast("Pass");
            Heard = " passed";
        }

        void Rest() => Heard += " rest";
        void Silence(Ringer other) => DestroyImmediate(other);
        string Echo() => Heard += " echo";
        bool Judge(string text) => text == Heard;
    }
}
