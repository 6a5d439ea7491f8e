/*
 * Prints a tree of nodes as JSON text into a TextBuilder that the caller owns. Write picks the
 * form by kind and hands containers to WriteChildren, which calls Write again one level deeper.
 * The indent is also a switch: below 0 it stays as it is and no line breaks are added, otherwise
 * it grows by one with each level.
 */
using System;

namespace Engine;

public sealed partial class JsonNode
{
    static class Writer
    {
        // The indent is -1 for text in one line.
        public static void Write(JsonNode node, ref TextBuilder text, int indent, bool sorted, int level)
        {
            switch (node.Kind)
            {
                case JsonKind.String: WriteText(ref text, (string)node._data!); break;
                // Goes in without escaping, sorting or a new indent, so the output is valid JSON
                // only if this text is.
                case JsonKind.Baked: text.Append((string)node._data!); break;
                case JsonKind.Bool: text.Append(node._bits != 0 ? "true" : "false"); break;
                case JsonKind.Number: WriteNumber(node, ref text); break;
                case JsonKind.Object or JsonKind.Array: WriteChildren(node, ref text, indent, sorted, level); break;
                default: text.Append("null"); break;
            }
        }

        static void WriteChildren(JsonNode node, ref TextBuilder text, int indent, bool sorted, int level)
        {
            // A node that contains itself would recurse without end; the limit turns that into an
            // exception.
            if (level >= DeepestLevel) throw new InvalidOperationException($"JSON with more than {DeepestLevel} levels, or a node that contains itself");
            int inner = indent < 0 ? indent : indent + 1;
            ReadOnlySpan<string> names = node.Names;
            ReadOnlySpan<JsonNode> children = node.Children;
            // Arrays have no names and so keep their order. The node itself is not changed by
            // sorting.
            int[]? order = sorted && names.Length > 1 ? Order(names) : null;
            text.Append(node.IsObject ? '{' : '[');
            for (int i = 0; i < children.Length; i++)
            {
                int at = order?[i] ?? i;
                if (i > 0) text.Append(',');
                if (inner > 0) NewLine(ref text, inner);
                if (node.IsObject)
                {
                    WriteText(ref text, names[at]);
                    text.Append(indent < 0 ? ":" : ": ");
                }
                Write(children[at], ref text, inner, sorted, level + 1);
            }
            // An empty container stays "{}" or "[]" without a line break.
            if (inner > 0 && children.Length > 0) NewLine(ref text, indent);
            text.Append(node.IsObject ? '}' : ']');
        }

        static int[] Order(ReadOnlySpan<string> names)
        {
            string[] keys = names.ToArray();
            int[] order = new int[keys.Length];
            for (int i = 0; i < order.Length; i++) order[i] = i;
            // Sorting the names carries their places along: b, a, c gives 1, 0, 2.
            Array.Sort(keys, order, StringComparer.Ordinal);
            return order;
        }

        static void NewLine(ref TextBuilder text, int indent)
        {
            text.Append('\n');
            for (int i = 0; i < indent; i++) text.Append("  ");
        }

        static void WriteNumber(JsonNode node, ref TextBuilder text)
        {
            if (node._number == Number.Integer)
            {
                text.Append(node._bits);
                return;
            }
            double value = BitConverter.Int64BitsToDouble(node._bits);
            // JSON has no form for infinity or NaN.
            if (!double.IsFinite(value))
            {
                text.Append("null");
                return;
            }
            // Earlier output may hold a point or an E, so only what is added from here on is
            // tested below.
            int start = text.Length;
            // As a double, 0.1f would print as 0.10000000149011612.
            if (node._number == Number.Single) text.Append((float)value);
            else text.Append(value);
            // Else it would read back as an integer.
            if (!text.Text[start..].ContainsAny('.', 'E')) text.Append(".0");
        }

        static void WriteText(ref TextBuilder text, ReadOnlySpan<char> value)
        {
            int plain = value.IndexOfAny(s_escaped);
            if (plain >= 0)
            {
                WriteEscapedText(ref text, value, plain);
                return;
            }
            // Room for the text and its two quotes is taken in one step and then filled in place.
            Span<char> place = text.Take(value.Length + 2);
            place[0] = place[^1] = '"';
            value.CopyTo(place[1..]);
        }

        static void WriteEscapedText(ref TextBuilder text, ReadOnlySpan<char> value, int plain)
        {
            text.Append('"');
            // Each round writes the plain stretch and one escape, then cuts both off: a"b gives a,
            // then \", and the b is left for the end.
            for (; plain >= 0; plain = value.IndexOfAny(s_escaped))
            {
                text.Append(value[..plain]);
                char c = value[plain];
                text.Append(c switch { '"' => "\\\"", '\\' => "\\\\", '\n' => "\\n", '\r' => "\\r", '\t' => "\\t", _ => "\\u" });
                if (c < ' ' && c is not ('\n' or '\r' or '\t')) text.Append((int)c, "x4");
                value = value[(plain + 1)..];
            }
            text.Append(value);
            text.Append('"');
        }
    }
}
