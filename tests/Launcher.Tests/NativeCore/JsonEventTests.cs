/*
 * Feeds JSON texts to the native parser and checks which events reach a handler, and in which
 * order. EventLog turns each callback into a short text and answers whether the reading may go on;
 * the mask chooses which callbacks are made. The tests compare the joined texts and the parser's
 * own answer.
 */
using System.Collections.Generic;
using Morvek.Base;
using Morvek.NativeCore;

namespace Launcher.Tests.NativeCore;

public class JsonEventTests
{
    /// <summary>
    /// A number comes in the narrowest form that holds it: 4294967296 is one too many for uint and
    /// arrives as U. The closing events carry counts, and an object counts as an element even when
    /// its own events are masked out, hence ]2 for the third text. A null expectation means that
    /// the reading must fail.
    /// </summary>
    [Theory]
    [InlineData("""{"a":[1,-2,4294967296,-9999999999,1.5,"é\n"],"b":{"c":null,"d":true}}""",
        "{ a: [ u1 i-2 U4294967296 I-9999999999 d1.5 'é\n' ]6 b: { c: null d: True }2 }2", JsonHandlerCallbackMask.All)]
    [InlineData("""{"a":"x","b":5}""", "a: 'x' b:", JsonHandlerCallbackMask.OnKey | JsonHandlerCallbackMask.OnString)]
    [InlineData("[[],{}]", "]0 ]2", JsonHandlerCallbackMask.OnEndArray)]
    [InlineData("""{"":""}""", "{ : '' }1", JsonHandlerCallbackMask.All)]
    [InlineData("[1,2", null, JsonHandlerCallbackMask.None)]
    public void Events_come_in_the_order_of_the_document(string text, string? expected, JsonHandlerCallbackMask mask)
    {
        // No file is needed here; making the folder registers the native library.
        using var folder = new NativeFolder();
        var log = new EventLog();
        Assert.Equal(expected != null, JSONHelper.Morvek_JSONParseFromString(text, log, mask));
        if (expected != null) Assert.Equal(expected, string.Join(' ', log.Events));
    }

    [Fact]
    public void A_handler_can_end_the_reading_also_by_failing()
    {
        using var folder = new NativeFolder();
        var log = new EventLog { StopsAt = "[" };
        Assert.False(JSONHelper.Morvek_JSONParseFromString("""{"a":[1]}""", log, JsonHandlerCallbackMask.All));
        // The event that stops the reading is still in the log, because Add records before it
        // answers.
        Assert.Equal(["{", "a:", "["], log.Events);
        // Recursion without a limit could exhaust the stack and end the test process, so it
        // matters that the call returns at all.
        string deep = new string('[', 100_000);
        Assert.False(JSONHelper.Morvek_JSONParseFromString(deep, new EventLog(), JsonHandlerCallbackMask.None));
    }

    sealed class EventLog : IJsonHandler
    {
        public readonly List<string> Events = [];
        /// <summary>
        /// While this is null no event equals it, and the reading goes on.
        /// </summary>
        public string? StopsAt;

        bool Add(string text)
        {
            Events.Add(text);
            return text != StopsAt;
        }

        public bool OnNull() => Add("null");
        public bool OnBoolean(bool b) => Add($"{b}");
        public bool OnInt(int i) => Add($"i{i}");
        public bool OnUInt(uint u) => Add($"u{u}");
        public bool OnInt64(long i) => Add($"I{i}");
        public bool OnUInt64(ulong u) => Add($"U{u}");
        public bool OnDouble(double d) => Add($"d{d}");
        public bool OnString(string str) => Add($"'{str}'");
        public bool OnStartObject() => Add("{");
        public bool OnKey(string str) => Add($"{str}:");
        public bool OnEndObject(int memberCount) => Add($"}}{memberCount}");
        public bool OnStartArray() => Add("[");
        public bool OnEndArray(int elementCount) => Add($"]{elementCount}");
    }
}
