/*
 * Turns JSON text into a tree of nodes by recursive descent: ReadDocument calls ReadValue, which
 * picks a method by the first character, and ReadArray and ReadObject call it again for their
 * children. They share one position, _at, which moves forward through the text. Finished children
 * wait on lists that belong to the thread until their container ends and MoveTo takes them off, so
 * one reading must end before the next starts on that thread. A null result means failure: Fail
 * has stored the message, and the callers pass the null up.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class JsonNode
{
    ref struct Reader(ReadOnlySpan<char> text, bool strict)
    {
        [ThreadStatic] static Buffers? s_buffers;

        readonly ReadOnlySpan<char> _text = text;
        readonly Buffers _buffers = s_buffers ??= new Buffers();
        int _at;
        int _level;

        public string Error { get; private set; } = "";

        public JsonNode? ReadDocument()
        {
            // In strict mode a leading byte order mark stays in place and fails as an unexpected
            // character.
            if (!strict && _text.StartsWith("\uFEFF")) _at++;
            JsonNode? node = ReadValue();
            // Next also returns 0 for a real NUL character, so only the position proves the end.
            if (node != null && (Next() != '\0' || _at < _text.Length)) node = Fail("text after the end");
            _buffers.Clear();
            return node;
        }

        JsonNode? Fail(string what)
        {
            if (Error.Length > 0) return null;
            ReadOnlySpan<char> before = _text[..Math.Min(_at, _text.Length)];
            Error = $"{what} in line {before.Count('\n') + 1}, column {before.Length - before.LastIndexOf('\n')}";
            return null;
        }

        /// <summary>Skips to the next character that counts; 0 at the end.</summary>
        char Next()
        {
            while (_at < _text.Length)
            {
                char c = _text[_at];
                if (c is ' ' or '\n' or '\r' or '\t') _at++;
                else if (c != '/' || strict || !SkipComment()) return c;
            }
            return '\0';
        }

        bool SkipComment()
        {
            ReadOnlySpan<char> rest = _text[_at..];
            bool isLine = rest.StartsWith("//");
            if (!isLine && !rest.StartsWith("/*")) return false;
            int end = rest[2..].IndexOf(isLine ? "\n" : "*/");
            // A block comment without an end counts as none: its slash goes back to the caller,
            // which rejects it.
            if (end < 0 && !isLine) return false;
            _at = end < 0 ? _text.Length : _at + 2 + end + (isLine ? 1 : 2);
            return true;
        }

        JsonNode? ReadValue()
        {
            char c = Next();
            switch (c)
            {
                case '"':
                    string? value = ReadText();
                    // The conversion would turn a null text into the JSON null value and so hide
                    // the failure.
                    return value == null ? null : (JsonNode)value;
                case '{' or '[':
                    // Bounds the recursion. The writer takes the same 256 levels, so what was read
                    // can be written.
                    if (++_level > DeepestLevel) return Fail($"more than {DeepestLevel} levels");
                    JsonNode? node = c == '{' ? ReadObject() : ReadArray();
                    _level--;
                    return node;
                // The nodes of the three words are shared between trees, which works because
                // Release passes over these kinds.
                case 't': return ReadWord("true", s_true);
                case 'f': return ReadWord("false", s_false);
                case 'n': return ReadWord("null", s_null);
                case '\0' when _at >= _text.Length: return Fail("the text ends too early");
                default: return char.IsAsciiDigit(c) || c == '-' ? ReadNumber() : Fail($"unexpected '{c}'");
            }
        }

        JsonNode? ReadWord(string word, JsonNode node)
        {
            // Only the beginning is compared: "truex" yields true, and the x then fails as text
            // after the end or as a missing comma.
            if (!_text[_at..].StartsWith(word)) return Fail("unknown word");
            _at += word.Length;
            return node;
        }

        /// <summary>After an element: true to go on, false at the end; null when something else stands there.</summary>
        bool? More(char end)
        {
            char c = Next();
            if (c != ',' && c != end)
            {
                Fail($"',' or '{end}' expected");
                return null;
            }
            _at++;
            if (c == end) return false;
            // In "[1,]" the bracket after the comma ends the array with one element. Strict mode
            // goes on instead, and ReadValue rejects the bracket.
            if (strict || Next() != end) return true;
            _at++;
            return false;
        }

        JsonNode? ReadArray()
        {
            // Children of the outer containers lie below this place. In "[1,[2,3]]" the inner
            // array starts at 1, takes 2 and 3 off the list and is then added at 1 itself.
            int first = _buffers.Values.Count;
            _at++;
            bool? more = Next() != ']';
            if (more == false) _at++;
            while (more == true)
            {
                if (ReadValue() is not { } item) return null;
                _buffers.Values.Add(item);
                more = More(']');
            }
            if (more == null) return null;
            JsonNode node = Take(JsonKind.Array);
            _buffers.MoveTo(node, first);
            return node;
        }

        /// <summary>
        /// Names need a start of their own, because the elements of outer arrays have values but no
        /// names: in [1,{"a":2}] the object starts at value 1 and name 0.
        /// </summary>
        JsonNode? ReadObject()
        {
            (int first, int firstName) = (_buffers.Values.Count, _buffers.Names.Count);
            _at++;
            bool? more = Next() != '}';
            if (more == false) _at++;
            while (more == true)
            {
                if (Next() != '"') return Fail("name expected");
                if (ReadText(isName: true) is not { } name) return null;
                if (Next() != ':') return Fail("':' expected");
                _at++;
                if (ReadValue() is not { } value) return null;
                // Repeated names are all kept; Find then gives the last of them.
                _buffers.Names.Add(name);
                _buffers.Values.Add(value);
                more = More('}');
            }
            if (more == null) return null;
            JsonNode node = Take(JsonKind.Object);
            _buffers.MoveTo(node, first, firstName);
            return node;
        }

        string? ReadText(bool isName = false)
        {
            ReadOnlySpan<char> rest = _text[(_at + 1)..];
            // Stops at the first quote, backslash or control character. If that is the quote, the
            // text can be cut out whole; otherwise ReadEscapedText starts again from the opening
            // quote.
            int end = rest.IndexOfAny(s_escaped);
            if (end < 0 || rest[end] != '"') return ReadEscapedText();
            _at += end + 2;
            return isName ? _buffers.Name(rest[..end]) : end == 0 ? "" : new string(rest[..end]);
        }

        string? ReadEscapedText()
        {
            using var result = new TextBuilder();
            _at++;
            while (true)
            {
                int end = _text[_at..].IndexOfAny(s_escaped);
                if (end < 0)
                {
                    _at = _text.Length;
                    Fail("a text does not end");
                    return null;
                }
                result.Append(_text.Slice(_at, end));
                _at += end;
                char c = _text[_at++];
                if (c == '"') return result.ToString();
                // Outside strict mode a raw control character, such as a line break, becomes part
                // of the text.
                char? plain = c == '\\' ? ReadEscape() : strict ? null : c;
                if (plain == null)
                {
                    Fail(c == '\\' ? "unknown escape" : "control character in a text");
                    return null;
                }
                result.Append(plain.Value);
            }
        }

        char? ReadEscape()
        {
            char c = _at < _text.Length ? _text[_at++] : '\0';
            if (c != 'u') return c switch { '"' or '\\' or '/' => c, 'b' => '\b', 'f' => '\f', 'n' => '\n', 'r' => '\r', 't' => '\t', _ => null };
            if (_at + 4 > _text.Length || !ushort.TryParse(_text.Slice(_at, 4), NumberStyles.AllowHexSpecifier, null, out ushort code)) return null;
            _at += 4;
            // One escape gives one UTF-16 unit. A character beyond 16 bits comes as two escapes,
            // whose halves simply follow each other in the result.
            return (char)code;
        }

        JsonNode? ReadNumber()
        {
            int start = _at;
            bool isNegative = _text[_at] == '-';
            if (isNegative) _at++;
            int firstDigit = _at;
            ulong value = 0;
            while (_at < _text.Length && char.IsAsciiDigit(_text[_at])) value = value * 10 + (uint)(_text[_at++] - '0');
            int digits = _at - firstDigit;
            // Strict mode refuses 012 but takes 0 and 0.5, whose integer part is a single digit.
            if (digits == 0 || strict && digits > 1 && _text[firstDigit] == '0') return Fail("not a number");
            if (_at >= _text.Length || _text[_at] is not ('.' or 'e' or 'E'))
            {
                // 18 digits stay below 2^63, so the sum is exact. Longer numbers go through
                // TryParse, and one that exceeds a long, such as 9223372036854775808, becomes a
                // double.
                if (digits <= 18) return isNegative ? -(long)value : (long)value;
                if (long.TryParse(_text[start.._at], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out long large)) return large;
            }
            return ReadFraction(start);
        }

        /// <summary>
        /// Also gets integers that are too large for a long: both conditions then fail, and the
        /// slice is parsed as it is, sign included.
        /// </summary>
        JsonNode? ReadFraction(int start)
        {
            if (_at < _text.Length && _text[_at] == '.' && !SkipDigits(_at + 1)) return Fail("digits expected after the point");
            if (_at < _text.Length && _text[_at] is 'e' or 'E')
            {
                int sign = _at + 1 < _text.Length && _text[_at + 1] is '+' or '-' ? 1 : 0;
                if (!SkipDigits(_at + 1 + sign)) return Fail("digits expected after the exponent");
            }
            return double.Parse(_text[start.._at], NumberStyles.Float, CultureInfo.InvariantCulture);
        }

        bool SkipDigits(int from)
        {
            _at = from;
            while (_at < _text.Length && char.IsAsciiDigit(_text[_at])) _at++;
            // False when no digit stood there, as in "1." or "1e+".
            return _at > from;
        }

        /// <summary>Kept by each thread from one text to the next: the children of unfinished containers, and names that it has seen before.</summary>
        sealed class Buffers
        {
            const int LongestName = 48;

            public readonly List<JsonNode> Values = [];
            public readonly List<string> Names = [];
            readonly string?[] _known = new string?[512];

            /// <summary>The same few names come again and again: one text object serves them all.</summary>
            public string Name(ReadOnlySpan<char> text)
            {
                // An empty text has to leave here, since the hash reads its first character.
                if (text.Length is 0 or > LongestName) return text.ToString();
                // For "id" this is 62 + 735 + 13100 + 1700 = 15597, which is slot 237. Different
                // names can meet in a slot: the comparison tells them apart, and the newcomer
                // replaces the older one.
                int hash = text.Length * 31 + text[0] * 7 + text[text.Length / 2] * 131 + text[^1] * 17;
                ref string? known = ref _known[hash & 511];
                return known != null && text.SequenceEqual(known) ? known : known = text.ToString();
            }

            /// <summary>Makes the values from <paramref name="first"/> on the elements of an array.</summary>
            public void MoveTo(JsonNode array, int first)
            {
                int count = Values.Count - first;
                if (count == 0) return;
                // An array that came from the pool may be longer than needed, so _count and not
                // the length tells where the elements end.
                if (array._data is not JsonNode[] items || items.Length < count) array._data = items = new JsonNode[count];
                Values.CopyTo(first, items, 0, count);
                CollectionsMarshal.SetCount(Values, first);
                array._count = count;
            }

            /// <summary>Makes the values and names from there on the members of an object.</summary>
            public void MoveTo(JsonNode node, int first, int firstName)
            {
                int count = Values.Count - first;
                if (count == 0) return;
                // Filling the arrays directly goes past Members.Add, which works because a node
                // just taken has no dictionary yet.
                var members = (Members)(node._data ??= new Members());
                if (members.Names.Length < count) (members.Names, members.Values) = (new string[count], new JsonNode[count]);
                Values.CopyTo(first, members.Values, 0, count);
                Names.CopyTo(firstName, members.Names, 0, count);
                CollectionsMarshal.SetCount(Values, first);
                CollectionsMarshal.SetCount(Names, firstName);
                node._count = count;
            }

            /// <summary>Drops what a failed reading left, and the room that a large one needed.</summary>
            public void Clear()
            {
                Values.Clear();
                Names.Clear();
                // Names wait only together with a value, so the room of the values decides for
                // both lists. They must be empty before their capacity can become 0.
                if (Values.Capacity <= 4096) return;
                Values.Capacity = 0;
                Names.Capacity = 0;
            }
        }
    }
}
