/*
 * Builds one JSON text of 2,000 records and runs it through Utf8JsonReader and through the
 * framework's event parser, which reports to Counter. Both sides add up the lengths of names and
 * texts and the lowest bit of whole parts of numbers, so that each value is really read.
 */
using System.Text;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Morvek.Base;
using Morvek.NativeCore;
using NativeCore;

namespace Bench;

/// <summary>A document of 2,000 records, told in events. Both sides make a string of every name and text.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class JsonEvents
{
    readonly Counter _counter = new();
    string _text = "";
    byte[] _utf8 = [];

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        // The host and the native core are made ready before Ours first calls the parser.
        CoreLibrary.Register();
        var text = new StringBuilder("[");
        for (int i = 0; i < 2000; i++)
            text.Append(i == 0 ? "" : ",").Append($$"""{"id":{{i}},"name":"Hero {{i}}","speed":{{i}}.25,"isFree":true,"tags":["a","b"]}""");
        _text = text.Append(']').ToString();
        // Encoded once in advance, so the platform's side reads bytes, while the event parser is
        // given the string.
        _utf8 = Encoding.UTF8.GetBytes(_text);
    }

    [Benchmark(Baseline = true, Description = "Utf8JsonReader")]
    public int Platform()
    {
        var reader = new Utf8JsonReader(_utf8);
        int letters = 0;
        while (reader.Read())
        {
            // For record 1 the names give 21 letters, "Hero 1" 6 and the tags 2, and the numbers 1
            // and 1.25 add 1 each: 31 in all.
            if (reader.TokenType is JsonTokenType.String or JsonTokenType.PropertyName) letters += reader.GetString()!.Length;
            else if (reader.TokenType == JsonTokenType.Number) letters += (int)reader.GetDouble() & 1;
        }
        return letters;
    }

    [Benchmark(Description = "event parser")]
    public int Ours()
    {
        // The same counter serves every run, so it has to start from zero.
        _counter.Letters = 0;
        JSONHelper.Morvek_JSONParseFromString(_text, _counter, JsonHandlerCallbackMask.All);
        return _counter.Letters;
    }

    sealed class Counter : IJsonHandler
    {
        internal int Letters;

        public bool OnNull() => true;
        public bool OnBoolean(bool b) => true;
        public bool OnInt(int i) => Count(i & 1);
        public bool OnUInt(uint u) => true;
        public bool OnInt64(long i) => true;
        public bool OnUInt64(ulong u) => true;
        public bool OnDouble(double d) => Count((int)d & 1);
        public bool OnString(string str) => Count(str.Length);
        public bool OnStartObject() => true;
        public bool OnKey(string str) => Count(str.Length);
        public bool OnEndObject(int memberCount) => true;
        public bool OnStartArray() => true;
        public bool OnEndArray(int elementCount) => true;

        /// <summary>
        /// Returns true in every case, so that the handlers can add and answer in one expression.
        /// </summary>
        bool Count(int letters)
        {
            Letters += letters;
            return true;
        }
    }
}
