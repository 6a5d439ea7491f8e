/*
 * Reads JSON settings files by name, keeps them in a table and offers typed access to their values
 * by path. A request goes through Find, which normalises the name, builds a key from it and calls
 * Load only if the table has no entry. Load falls back to built-in data when a patched file is
 * unusable, and to an empty object when nothing can be read, so callers get an object in any case.
 * BuiltinScope changes both the key and the place a file is read from, so it must be open around
 * the request. The readers walk the path, convert the node found to a nullable value, and let
 * Strict or Lenient apply the default.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    /// <summary>
    /// The named JSON settings files. Each is read once, from the patched copy of the data or else from the built-in data, and kept:
    /// callers that change the object they are given change it for the run.
    /// </summary>
    public static class Config
    {
        public const string Key_Builtin = "__builtin__";
        public const string Key_Global = "Global";
        public const string Key_Locale = "Locale";
        public const string KeyPrefixSplitter = "_";
        public const string Ext = ".cfg";
        /// <summary>
        /// A set of characters, not one string: each of them separates two names.
        /// </summary>
        public const string PathSplitters = "./";

        /// <summary>
        /// Load writes the settings name under this member of the root object, over anything the
        /// file has there.
        /// </summary>
        const string NameMember = "__name__";

        /// <summary>
        /// The keys come from NameToKey and are compared by case, so "ui" and "UI" are two entries.
        /// </summary>
        static readonly Dictionary<string, Item> s_table = new(StringComparer.Ordinal);

        /// <summary>One settings file that has been read, or was found missing.</summary>
        public sealed class Item
        {
            internal Item(string name, JsonNode json) => (this.name, this.json) = (name, json);

            public JsonNode json { get; }
            /// <summary>
            /// The normalised name as it was asked for, without the path or prefix of the table
            /// key.
            /// </summary>
            public string name { get; }
            public bool builtin { get; internal init; }
            public string callstack { get; internal init; } = "";
            public StreamingAssetsLoader.AssetLocation location { get; internal init; }
        }

        /// <summary>
        /// If the file is missing, the first request logs an error and later ones get the same
        /// empty object in silence.
        /// </summary>
        public static JsonNode global => Get(Key_Global, true);
        public static JsonNode locale => Get(Key_Locale, true);

        public static JsonNode builtin
        {
            // The scope is open only for this lookup. It gives the entry its built-in key and
            // makes Load ask for built-in data.
            get
            {
                using BuiltinScope scope = BuiltinScope.Enter();
                return Get(Key_Builtin, true);
            }
        }

        public static JsonNode Get(string? name, bool isMandatory) => Find(name, isMandatory).json;
        public static JsonNode Get(string? name, out long version) => Get(name, out version, out _, out _);
        public static JsonNode Get(string? name, out long version, out bool builtin) => Get(name, out version, out builtin, out _);

        public static JsonNode Get(string? name, out long version, out bool builtin, out StreamingAssetsLoader.AssetLocation location) =>
            Get(name, true, out version, out builtin, out location);

        /// <summary>
        /// The version is 1 for whatever Find returns, even the empty object for a missing file.
        /// IsDirty gives 0 for a file that is not in the table.
        /// </summary>
        public static JsonNode Get(string? name, bool isMandatory, out long version, out bool builtin, out StreamingAssetsLoader.AssetLocation location)
        {
            Item item = Find(name, isMandatory);
            (version, builtin, location) = (1, item.builtin, item.location);
            return item.json;
        }

        /// <summary>Forgets a file, so that the next request reads it again. Gives its name, or "" for an unknown one.</summary>
        public static string Unload(string? name)
        {
            // The key depends on the current override path and scope, so an entry read inside a
            // BuiltinScope is only found inside one. Objects already handed out live on, but the
            // next request gets a new object without their changes.
            name = Normalise(name);
            return s_table.Remove(NameToKey(name)) ? name : "";
        }

        /// <summary>Called after a patch: files from the old copy are read again.</summary>
        public static int RemoveAllNonBuiltinConfigs()
        {
            int before = s_table.Count;
            foreach ((string key, Item item) in s_table)
            {
                // Removing entries does not invalidate the enumerator of a Dictionary in modern
                // .NET; adding one here would.
                if (!item.builtin) s_table.Remove(key);
            }
            // The number of entries removed: 5 before and 2 left give 3.
            return before - s_table.Count;
        }

        public static bool IsDirty(string? name, bool defaultValue) => IsDirty(name, out _, defaultValue);

        public static bool IsDirty(string? name, out long version, bool defaultValue)
        {
            // Only looks into the table and reads no file. A known file is not dirty whatever the
            // default says; an unknown one gives the default.
            bool isKnown = s_table.ContainsKey(NameToKey(Normalise(name)));
            version = isKnown ? 1 : 0;
            return !isKnown && defaultValue;
        }

        /// <summary>Always false: the game writes no settings files, changes hold for the run.</summary>
        public static bool Save(string? name, bool pingFile = false, Func<string, string, int, object?, object?>? hook = null, object? context = null) => false;

        /// <summary>
        /// Null and any spelling of "global" become "Global", so that they share one entry. Other
        /// names keep their case.
        /// </summary>
        static string Normalise(string? name) => name == null || name.Equals(Key_Global, StringComparison.OrdinalIgnoreCase) ? Key_Global : name;

        /// <summary>
        /// "ui" becomes "ui.cfg", while "ui.json" stays as it is. A dot anywhere in the name, also
        /// in a folder, keeps the extension from being added.
        /// </summary>
        static string GetFileName(string name) => name.Contains('.') ? name : name + Ext;

        static string NameToKey(string name)
        {
            // The override path is part of the key, so the same name under another path is a
            // separate entry and is read separately.
            string key = StringUtils.CombinePath(StreamingAssetsLoader.streamingAssetsPathOverride, name);
            // The prefix keeps the built-in copy apart from a patched file of the same name; both
            // can be in the table at once.
            return BuiltinScope.current > 0 || name == Key_Builtin ? "[builtin] " + key : key;
        }

        static Item Find(string? name, bool isMandatory)
        {
            name = Normalise(name);
            string key = NameToKey(name);
            // A known entry is returned before isMandatory matters. A file first asked for as
            // optional and found missing therefore gives no error when it is later asked for as
            // mandatory.
            if (s_table.TryGetValue(key, out Item? known)) return known;
            // A missing built-in file is an error only if the caller wants it and
            // OpenWriteScope.current is set on this thread.
            if (name.Equals(Key_Builtin, StringComparison.OrdinalIgnoreCase)) isMandatory &= OpenWriteScope.current != 0;
            Item item = Load(name, isMandatory);
            // Who heard of the loading may have asked for the same file.
            return s_table.TryAdd(key, item) ? item : s_table[key];
        }

        static Item Load(string name, bool isMandatory)
        {
            // Kept in the item as well as logged, so that it can be seen later who caused the file
            // to be read.
            string callstack = UDebug.GetCallStack(1);
            ULogFile.Shared.instance.Log("ApplicationStreamingAssetsLoader.Config.Load: '{0}'\n{1}", name, callstack);
            bool builtin = BuiltinScope.current > 0;
            // Stays open until the method returns, so it covers the second read below too.
            using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            // The flag goes in as the wish for built-in data and by reference, so the call can
            // change it. The item stores the value it has afterwards.
            string text = StreamingAssetsLoader.LoadText(GetFileName(name), ref builtin, out StreamingAssetsLoader.AssetLocation location, true, isMandatory);
            JsonNode? json = Parse(name, text);
            // Only a file from the persistent location gets a second try, whether its text was
            // empty, broken or no object.
            if (json == null && location.type == StreamingAssetsLoader.AssetLocation.Type.PersistentFile)
            {
                // An interrupted patch can leave an incomplete file. It still counts as patched, as the next patch repairs it.
                bool installed = true;
                // Reads through a flag of its own, so the item keeps the flag of the first read,
                // which RemoveAllNonBuiltinConfigs goes by. The location, however, becomes that of
                // the second read.
                text = StreamingAssetsLoader.LoadText(GetFileName(name), ref installed, out location, true, isMandatory);
                json = Parse(name, text);
            }
            // The text is that of the last read, so after a second try isDamaged speaks of the
            // built-in copy.
            json ??= Miss(name, isMandatory, isDamaged: text.Length > 0);
            // Comes after the fallback, so that the empty object of a missing file carries its
            // name too.
            json[NameMember] = name;
            return new Item(name, json) { builtin = builtin, callstack = callstack, location = location };
        }

        /// <summary>Null for a file that is missing or damaged.</summary>
        static JsonNode? Parse(string name, string text)
        {
            // Empty text counts as missing and is not reported here; Miss decides whether that
            // deserves a message.
            if (text.Length == 0) return null;
            // The root must be an object, as the name member and the path walk need one. A file
            // with just [1, 2] is turned down like a broken one.
            if (JsonNode.TryParse(text, out JsonNode? json, out string error) && json.IsObject) return json;
            if (error.Length > 0) ULogFile.Shared.instance.LogError("'{0}' is no valid JSON: {1}", name, error);
            return null;
        }

        /// <summary>An empty object in place of a missing file, with an error unless the file is optional.</summary>
        static JsonNode Miss(string name, bool isMandatory, bool isDamaged)
        {
            const string message = "ApplicationStreamingAssetsLoader: config '{0}' does not exist!";
            // A mandatory file gives an error in either case. An optional one gives a warning if
            // it had text that could not be used, and nothing if it was just missing.
            if (isMandatory) ULogFile.Shared.instance.LogError(message, name);
            else if (isDamaged) ULogFile.Shared.instance.LogWarning(message, name);
            return JsonNode.NewObject();
        }

        /// <summary>While one is open on a thread, that thread reads built-in settings only.</summary>
        public struct BuiltinScope : IDisposable
        {
            /// <summary>
            /// Counts the open scopes of this thread, so they can be nested: after two calls of
            /// Enter and one Dispose it is 1, and built-in data is still in force.
            /// </summary>
            [ThreadStatic] static int s_current;
            /// <summary>
            /// 1 while open and -1 once disposed. A default value has 0, and disposing that leaves
            /// the count alone.
            /// </summary>
            int _valid;

            public static int current
            {
                get => s_current;
                set => s_current = value;
            }

            public static BuiltinScope Enter()
            {
                // The count belongs to the thread, so the scope must be disposed on the thread
                // that entered it.
                s_current++;
                return new BuiltinScope { _valid = 1 };
            }

            public void Dispose()
            {
                // Counts down once per value, so a second Dispose of the same variable does
                // nothing. A copy has its own _valid and would count down again, so keep the scope
                // in one variable.
                if (_valid > 0) s_current--;
                _valid = -1;
            }
        }

        /// <summary>While <see cref="current"/> is set, missing built-in settings count as an error. Opening a scope does not set it.</summary>
        public struct OpenWriteScope : IDisposable
        {
            /// <summary>
            /// Each thread starts with 0, so missing built-in files stay unreported there until
            /// current is set.
            /// </summary>
            [ThreadStatic] static int s_current;

            public static int current
            {
                get => s_current;
                set => s_current = value;
            }

            public static OpenWriteScope Enter() => default;

            public readonly void Dispose() { }
        }

        // Strict reads: only a node of the asked kind counts; anything else gives the default.

        public static bool TryGetValue(JsonNode? json, string? path, out string? value, string? defaultValue, string? pathSplitters = null) =>
            Strict(Text(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        /// <summary>
        /// The result tells whether the file had a fitting value. On false, the value handed out is
        /// the default.
        /// </summary>
        public static bool TryGetValue(JsonNode? json, string? path, out bool value, bool defaultValue, string? pathSplitters = null) =>
            Strict(Bool(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        /// <summary>
        /// Every number counts here, also one with a fraction, which is read through the node's
        /// Integer. Texts and booleans give the default.
        /// </summary>
        public static bool TryGetValue(JsonNode? json, string? path, out long value, long defaultValue, string? pathSplitters = null) =>
            Strict(Long(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        public static bool TryGetValue(JsonNode? json, string? path, out int value, int defaultValue, string? pathSplitters = null) =>
            Strict(Int(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        public static bool TryGetValue(JsonNode? json, string? path, out float value, float defaultValue, string? pathSplitters = null) =>
            Strict(Float(TryGetValue(json, path, pathSplitters), false), out value, defaultValue);

        // Lenient reads: "compat" converts between kinds; without a default a failed read leaves the value as it was.

        public static bool TryReadValue(
            JsonNode? json, string? path, ref string? value, string? defaultValue = null, bool compat = false, string? pathSplitters = null)
        {
            string? found = Text(TryGetValue(json, path, pathSplitters), compat);
            // The found text comes first, then the default, then the old value. With "a" in value
            // and no default, a failed read leaves "a" and returns false.
            value = found ?? defaultValue ?? value;
            return found != null;
        }

        /// <summary>
        /// Returns false when the default was used, although value may have changed.
        /// </summary>
        public static bool TryReadValue(
            JsonNode? json, string? path, ref bool value, bool? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Bool(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(
            JsonNode? json, string? path, ref long value, long? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Long(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(
            JsonNode? json, string? path, ref int value, int? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Int(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        public static bool TryReadValue(
            JsonNode? json, string? path, ref float value, float? defaultValue = null, bool compat = false, string? pathSplitters = null) =>
            Lenient(Float(TryGetValue(json, path, pathSplitters), compat), ref value, defaultValue);

        /// <summary>Appends the texts of an array; with "compat" also the member names of an object.</summary>
        public static bool TryReadValue(JsonNode? json, string? path, ref List<string>? array, bool compat = false, string? pathSplitters = null)
        {
            JsonNode? node = TryGetValue(json, path, pathSplitters);
            // Leaves before the list is made, so on failure a null list stays null and a filled
            // one stays untouched. An empty array still succeeds.
            if (node == null || !(node.IsArray || (compat && node.IsObject))) return false;
            array ??= new List<string>(node.Count);
            if (node.IsObject)
            {
                // The root itself cannot be reached, as an empty path finds nothing, so the name
                // member that Load adds there does not turn up among these names.
                array.AddRange(node.Names);
                return true;
            }
            foreach (JsonNode item in node.Children)
            {
                // Items without a text are skipped, so the list can end up shorter than the array.
                if (item.Text is { } text) array.Add(text);
            }
            return true;
        }

        /// <summary>
        /// Each number is cut to its low 32 bits, as in Int. The 1 is what true becomes with
        /// "compat".
        /// </summary>
        public static bool TryReadValue(JsonNode? json, string? path, ref List<int>? array, bool compat = false, string? pathSplitters = null) =>
            ReadNumbers(json, path, ref array, static node => (int)node.Integer, 1, compat, pathSplitters);

        public static bool TryReadValue(JsonNode? json, string? path, ref List<float>? array, bool compat = false, string? pathSplitters = null) =>
            ReadNumbers(json, path, ref array, static node => node.Single, 1f, compat, pathSplitters);

        static bool ReadNumbers<T>(
            JsonNode? json, string? path, ref List<T>? array, Func<JsonNode, T> read, T one, bool compat, string? pathSplitters) where T : struct
        {
            JsonNode? node = TryGetValue(json, path, pathSplitters);
            if (node == null || !(node.IsArray || (compat && node.IsObject))) return false;
            array ??= new List<T>(node.Count);
            // For an object these are the values of its members, whereas the list of strings takes
            // the names.
            foreach (JsonNode item in node.Children)
            {
                // [3, true, "4"] adds 3 and 1 with "compat", and only 3 without. Texts are not
                // parsed in either case.
                if (item.IsNumber) array.Add(read(item));
                else if (compat && item.IsBool) array.Add(item.Bool ? one : default);
            }
            return true;
        }

        /// <summary>
        /// Strings need their own overload, as T? below means Nullable&lt;T&gt; and takes value
        /// types only.
        /// </summary>
        static bool Strict(string? found, out string? value, string? defaultValue)
        {
            value = found ?? defaultValue;
            return found != null;
        }

        static bool Strict<T>(T? found, out T value, T defaultValue) where T : struct
        {
            value = found ?? defaultValue;
            return found != null;
        }

        static bool Lenient<T>(T? found, ref T value, T? defaultValue) where T : struct
        {
            // An explicit default wins over the old value. With 7 in value, a failed read gives 0
            // for a default of 0, but leaves 7 for a default of null.
            value = found ?? defaultValue ?? value;
            return found != null;
        }

        /// <summary>
        /// The integer case must come before the general number case: a Single cannot hold 16777217
        /// exactly. The invariant culture keeps the decimal point the same on every system.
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
        /// With "compat" any number but 0 is true, so 0.5 is too. Of texts, only "true" and "false"
        /// in any case are understood: the number 1 gives true, the text "1" gives null.
        /// </summary>
        static bool? Bool(JsonNode? node, bool compat) => node switch
        {
            { IsBool: true } => node.Bool,
            { IsNumber: true } when compat => node.Double != 0,
            { IsString: true } when compat && bool.TryParse(node.Text, out bool parsed) => parsed,
            _ => null,
        };

        /// <summary>
        /// A text must be a whole number: "-3" is read, "1.5" gives null and so leads to the
        /// default.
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
            // The number 4294967301 becomes 5, as only the low 32 bits are kept, while the text
            // "4294967301" does not fit and gives null. Texts therefore must not go through Long.
            if (node is not { IsString: true }) return (int?)Long(node, compat);
            return compat && int.TryParse(node.Text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int parsed) ? parsed : null;
        }

        /// <summary>
        /// A text may have a decimal point and an exponent, so "1e3" gives 1000. Group separators
        /// are not allowed, so "1,000" gives null.
        /// </summary>
        static float? Float(JsonNode? node, bool compat) => node switch
        {
            { IsNumber: true } => node.Single,
            { IsBool: true } when compat => node.Bool ? 1 : 0,
            { IsString: true } when compat && float.TryParse(node.Text, NumberStyles.Float, CultureInfo.InvariantCulture, out float parsed) => parsed,
            _ => null,
        };

        public static string CombineNoChecks(string? separator, string path1, string path2)
        {
            // An empty side adds no separator, so the other part comes back unchanged.
            if (path1.Length == 0) return path2;
            if (path2.Length == 0) return path1;
            // Only the end of path1 is checked: "UI" and "UI_" both give "UI_Main" with "_" and
            // "Main", but "UI" with "_Main" gives "UI__Main".
            return string.IsNullOrEmpty(separator) || path1.EndsWith(separator, StringComparison.Ordinal) ? path1 + path2 : path1 + separator + path2;
        }

        /// <summary>
        /// Null counts as an empty part, so two nulls give an empty string.
        /// </summary>
        public static string CombinePrefix(string? path1, string? path2, string? separator) => CombineNoChecks(separator, path1 ?? "", path2 ?? "");

        public static JsonNode? TryGetValue(JsonNode? json, string? path, string? pathSplitters = null) =>
            TryGetValue(json, path, out JsonNode? value, out _, out _, pathSplitters) ? value : null;

        /// <summary>Also tells which object holds the value, and under which name.</summary>
        public static JsonNode? TryGetValue(JsonNode? json, string? path, out JsonNode? valueParent, out string? field, string? pathSplitters = null) =>
            TryGetValue(json, path, out JsonNode? value, out valueParent, out field, pathSplitters) ? value : null;

        /// <summary>Walks "app.version" or "app/version" down from the object.</summary>
        static bool TryGetValue(JsonNode? json, string? path, out JsonNode? value, out JsonNode? valueParent, out string? field, string? pathSplitters)
        {
            (value, valueParent, field) = (null, json, path);
            // On failure the parent stays the object the walk began with, and the field the whole
            // path, not the place where the walk stopped.
            if (json is not { IsObject: true } || string.IsNullOrEmpty(path)) return false;
            // Empty parts are dropped, so "app//version" equals "app/version". A member whose name
            // has a dot or slash in it needs other pathSplitters to be reached.
            string[] parts = path.Split((pathSplitters ?? PathSplitters).ToCharArray(), StringSplitOptions.RemoveEmptyEntries);
            // A path of separators alone leaves no parts. The null node then makes the walk fail
            // before parts[^1] is read.
            JsonNode? node = parts.Length == 0 ? null : json, parent = null;
            foreach (string part in parts)
            {
                parent = node;
                // Only objects are entered, so "list.0" does not reach into an array. For
                // "app.version" the parent is first the root, then "app", and the field ends up as
                // "version".
                node = parent is { IsObject: true } ? parent[part] : null;
                if (node == null) return false;
            }
            if (node == null) return false;
            (value, valueParent, field) = (node, parent, parts[^1]);
            return true;
        }
    }
}
