/*
 * Walks a UTF-8 JSON document and calls a native handler for each token. Read pulls tokens, and
 * Report picks the callback by token type; a missing callback counts as consent, and an answer of
 * 0 stops the walk. Alongside, _counts holds one counter per depth, so that the end of an object
 * or array can be reported with its number of members. A syntax error throws only when it is
 * reached, after the events before it were delivered.
 */
using System;
using System.Buffers;
using System.Text.Json;

namespace NativeCore;

/// <summary>Reads a document and reports what it meets, in order, without keeping anything.</summary>
unsafe ref struct JsonEvents(ReadOnlySpan<byte> document, JsonHandler* handler)
{
    const int Deepest = 256;

    Utf8JsonReader _reader = new(document, new JsonReaderOptions { MaxDepth = Deepest });
    /// <summary>Members or elements so far of every open object or array.</summary>
    CountStack _counts;

    /// <summary>
    /// Slot 0 counts at the root and slot 256 inside the deepest container allowed, hence one more
    /// than Deepest.
    /// </summary>
    [System.Runtime.CompilerServices.InlineArray(Deepest + 1)]
    struct CountStack
    {
        uint _first;
    }

    /// <summary>False when the handler ended it.</summary>
    /// <exception cref="JsonException">The document is not valid.</exception>
    internal bool Read()
    {
        while (_reader.Read())
        {
            if (!Report()) return false;
        }
        return true;
    }

    bool Report()
    {
        nint context = handler->Context;
        switch (_reader.TokenType)
        {
            case JsonTokenType.StartObject:
                Open();
                return handler->OnStartObject == null || handler->OnStartObject(context) != 0;
            case JsonTokenType.StartArray:
                Open();
                return handler->OnStartArray == null || handler->OnStartArray(context) != 0;
            case JsonTokenType.EndObject:
                return handler->OnEndObject == null || handler->OnEndObject(context, _counts[_reader.CurrentDepth + 1]) != 0;
            case JsonTokenType.EndArray:
                return handler->OnEndArray == null || handler->OnEndArray(context, _counts[_reader.CurrentDepth + 1]) != 0;
            case JsonTokenType.PropertyName:
                return handler->OnKey == null || ReportText(handler->OnKey);
        }
        // Keys have returned above, so a member counts once, with its value. In {"a":1,"b":[2,3]}
        // the number and the array raise slot 1 to 2, and the elements raise slot 2 to 2; each end
        // then reads the slot one below its own depth.
        _counts[_reader.CurrentDepth]++;
        return _reader.TokenType switch
        {
            JsonTokenType.String => handler->OnString == null || ReportText(handler->OnString),
            JsonTokenType.Number => ReportNumber(),
            JsonTokenType.Null => handler->OnNull == null || handler->OnNull(context) != 0,
            _ => handler->OnBoolean == null || handler->OnBoolean(context, _reader.TokenType == JsonTokenType.True ? 1 : 0) != 0,
        };
    }

    /// <summary>The container counts as an element of the one around it, and begins to count by itself.</summary>
    void Open()
    {
        _counts[_reader.CurrentDepth]++;
        _counts[_reader.CurrentDepth + 1] = 0;
    }

    /// <summary>Whole numbers go to the smallest kind that holds them, those from 0 on to the unsigned ones.</summary>
    readonly bool ReportNumber()
    {
        nint context = handler->Context;
        // The order decides the kind: 7 goes to OnUInt, -7 to OnInt, 5000000000 to OnUInt64,
        // -5000000000 to OnInt64 and 1.5 to OnDouble. If the callback for the matching kind is
        // null, the number is passed over, not offered to a wider one.
        if (_reader.TryGetUInt32(out uint u)) return handler->OnUInt == null || handler->OnUInt(context, u) != 0;
        if (_reader.TryGetInt32(out int i)) return handler->OnInt == null || handler->OnInt(context, i) != 0;
        if (_reader.TryGetUInt64(out ulong u64)) return handler->OnUInt64 == null || handler->OnUInt64(context, u64) != 0;
        if (_reader.TryGetInt64(out long i64)) return handler->OnInt64 == null || handler->OnInt64(context, i64) != 0;
        return handler->OnDouble == null || handler->OnDouble(context, _reader.GetDouble()) != 0;
    }

    /// <summary>
    /// The text comes with a length and no promise of a closing zero, and is valid only during the
    /// call. An empty string arrives as a null pointer with length 0.
    /// </summary>
    readonly bool ReportText(delegate* unmanaged[Cdecl]<nint, byte*, uint, uint, int> target)
    {
        const uint Copy = 1;
        if (!_reader.ValueIsEscaped)
        {
            fixed (byte* text = _reader.ValueSpan) return target(handler->Context, text, (uint)_reader.ValueSpan.Length, Copy) != 0;
        }
        byte[] plain = ArrayPool<byte>.Shared.Rent(_reader.ValueSpan.Length);
        try
        {
            int length = _reader.CopyString(plain);
            fixed (byte* text = plain) return target(handler->Context, text, (uint)length, Copy) != 0;
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(plain);
        }
    }
}
