/*
 * Turns the node at a path into a text, a bool, a number or a list. A single value takes three
 * steps: the lookup gives a node or null, a converter such as Long or Text gives a value or null,
 * and Strict or Lenient, or the same logic inline for a text, settles the default and the result.
 * Strict reads set their output in any case, while the others work on a variable that the caller
 * has already filled. Lists are appended to and not cleared, so one that is used again keeps its
 * old items.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    public static partial class Config
    {
        // Strict reads: only a node of the asked kind counts; anything else gives the default.

        public static bool TryGetValue(JsonNode? json, string? path, out string? value, string? defaultValue, string? pathSplitters = null) =>
            Strict(Text(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        /// <summary>
        /// With three arguments the inner call picks the lookup that returns a node, since the
        /// typed reads need an out argument and a default.
        /// </summary>
        public static bool TryGetValue(JsonNode? json, string? path, out bool value, bool defaultValue, string? pathSplitters = null) =>
            Strict(Bool(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        public static bool TryGetValue(JsonNode? json, string? path, out long value, long defaultValue, string? pathSplitters = null) =>
            Strict(Long(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        public static bool TryGetValue(JsonNode? json, string? path, out int value, int defaultValue, string? pathSplitters = null) =>
            Strict(Int(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        public static bool TryGetValue(JsonNode? json, string? path, out float value, float defaultValue, string? pathSplitters = null) =>
            Strict(Float(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        // Lenient reads: "compat" converts between kinds; without a default a failed read leaves the value as it was.

        public static bool TryReadValue(JsonNode? json, string? path, ref string? value, string? defaultValue = null, bool compat = false, string? pathSplitters = null)
        {
            string? found = Text(TryGetValue(json, path, pathSplitters), compat);
            // Written out here because Lenient takes structs only. The result speaks of the node,
            // so it is false also when the default was taken.
            value = found ?? defaultValue ?? value;
            return found != null;
        }

        /// <summary>
        /// The default is nullable so that "keep the value" (null) differs from "set it to false".
        /// </summary>
        public static bool TryReadValue(JsonNode? json, string? path, ref bool value, bool? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Bool(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(JsonNode? json, string? path, ref long value, long? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Long(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(JsonNode? json, string? path, ref int value, int? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Int(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(JsonNode? json, string? path, ref float value, float? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Float(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        /// <summary>Appends the texts of an array; with "compat" also the member names of an object.</summary>
        public static bool TryReadValue(JsonNode? json, string? path, ref List<string>? array, bool compat = false, string? pathSplitters = null)
        {
            JsonNode? node = TryGetValue(json, path, pathSplitters);
            // Leaves before the list is made, so a null list stays null after a failure, while an
            // empty array gives true and an empty list.
            if (node == null || !(node.IsArray || (compat && node.IsObject))) return false;
            array ??= new List<string>(node.Count);
            if (node.IsObject)
            {
                // An object gives its member names, not their values: {"a": 1, "b": 2} adds "a"
                // and "b".
                array.AddRange(node.Names);
                return true;
            }
            foreach (JsonNode item in node.Children)
            {
                // Items whose Text is null are passed over, so the list can be shorter than the
                // array and positions need not agree.
                if (item.Text is { } text) array.Add(text);
            }
            return true;
        }

        public static bool TryReadValue(JsonNode? json, string? path, ref List<int>? array, bool compat = false, string? pathSplitters = null) =>
            ReadNumbers(json, path, ref array, static node => (int)node.Integer, 1, compat, pathSplitters);

        public static bool TryReadValue(JsonNode? json, string? path, ref List<float>? array, bool compat = false, string? pathSplitters = null) =>
            ReadNumbers(json, path, ref array, static node => node.Single, 1f, compat, pathSplitters);

        /// <summary>
        /// Shared by the int and float lists. The caller hands in how to read a number and what
        /// true stands for, as a generic T has no literal for 1.
        /// </summary>
        static bool ReadNumbers<T>(JsonNode? json, string? path, ref List<T>? array, Func<JsonNode, T> read, T one, bool compat, string? pathSplitters) where T : struct
        {
            JsonNode? node = TryGetValue(json, path, pathSplitters);
            if (node == null || !(node.IsArray || (compat && node.IsObject))) return false;
            array ??= new List<T>(node.Count);
            foreach (JsonNode item in node.Children)
            {
                // Texts are skipped even with compat, unlike in the single reads: [1, true, "5"]
                // gives 1 and 1 with compat, and just 1 without.
                if (item.IsNumber) array.Add(read(item));
                else if (compat && item.IsBool) array.Add(item.Bool ? one : default);
            }
            return true;
        }

        static bool Strict(string? found, out string? value, string? defaultValue)
        {
            // Stays null when neither the node nor the default has a text.
            value = found ?? defaultValue;
            return found != null;
        }

        static bool Strict<T>(T? found, out T value, T defaultValue) where T : struct
        {
            value = found ?? defaultValue;
            // Judged by what was found, not by the final value, so a stored number that equals the
            // default still counts as read.
            return found != null;
        }

        static bool Lenient<T>(T? found, ref T value, T? defaultValue) where T : struct
        {
            // For a value of 7: found 5 gives 5 and true; nothing found gives 3 and false with a
            // default of 3, or leaves 7 and false without one.
            value = found ?? defaultValue ?? value;
            return found != null;
        }

        /// <summary>
        /// Whole numbers have their own case ahead of the float one, because a float would round
        /// 16777217 to 16777216. The invariant culture keeps the point as decimal mark in whatever
        /// language the device runs.
        /// </summary>
        static string? Text(JsonNode? node, bool compat) => node switch
        {
            { IsString: true } => node.Text,
            { IsInteger: true } when compat => node.Integer.ToString(CultureInfo.InvariantCulture),
            { IsNumber: true } when compat => node.Single.ToString(CultureInfo.InvariantCulture),
            { IsBool: true } when compat => node.Bool ? "true" : "false",
            _ => null,
        };

        /// <summary>
        /// With compat any number but 0 is true, so 0.5 is too. A text must be one that
        /// bool.TryParse takes: "True" passes, "1" gives null.
        /// </summary>
        static bool? Bool(JsonNode? node, bool compat) => node switch
        {
            { IsBool: true } => node.Bool,
            { IsNumber: true } when compat => node.Double != 0,
            { IsString: true } when compat && bool.TryParse(node.Text, out bool parsed) => parsed,
            _ => null,
        };

        /// <summary>
        /// A text may have a sign and spaces around it, but "1.5" and "1,000" do not parse and give
        /// null.
        /// </summary>
        static long? Long(JsonNode? node, bool compat) => node switch
        {
            { IsNumber: true } => node.Integer,
            { IsBool: true } when compat => node.Bool ? 1 : 0,
            { IsString: true } when compat && long.TryParse(node.Text, NumberStyles.Integer, CultureInfo.InvariantCulture, out long parsed) => parsed,
            _ => null,
        };

        /// <summary>Cuts a number to its low 32 bits; a text must fit as it is.</summary>
        static int? Int(JsonNode? node, bool compat)
        {
            // The number 4294967297 passes through Long and comes out as 1, while the same digits
            // as a text do not fit an int and give null.
            if (node is not { IsString: true }) return (int?)Long(node, compat);
            return compat && int.TryParse(node.Text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int parsed) ? parsed : null;
        }

        /// <summary>
        /// Takes texts such as "1.5" and "-2e3"; "1,5" gives null, because neither the number style
        /// nor the culture allows the comma.
        /// </summary>
        static float? Float(JsonNode? node, bool compat) => node switch
        {
            { IsNumber: true } => node.Single,
            { IsBool: true } when compat => node.Bool ? 1 : 0,
            { IsString: true } when compat && float.TryParse(node.Text, NumberStyles.Float, CultureInfo.InvariantCulture, out float parsed) => parsed,
            _ => null,
        };
    }
}
