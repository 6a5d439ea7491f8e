using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    /// <summary>
    /// The named JSON settings files. Each is read once, from the patched copy of the data or else from the built-in data, and kept:
    /// callers that change the object they are given change it for the run.
    /// </summary>
    public static partial class Config
    {
        public const string Key_Builtin = "__builtin__";
        public const string Key_Global = "Global";
        public const string Key_Locale = "Locale";
        public const string KeyPrefixSplitter = "_";
        public const string Ext = ".cfg";
        public const string PathSplitters = "./";

        const string NameMember = "__name__";

        static readonly Dictionary<string, Item> _table = new(StringComparer.Ordinal);

        /// <summary>One settings file that has been read, or was found missing.</summary>
        public sealed class Item
        {
            internal Item(string name, JsonNode json) => (this.name, this.json) = (name, json);

            public JsonNode json { get; }
            public string name { get; }
            public bool builtin { get; internal init; }
            public string callstack { get; internal init; } = "";
            public StreamingAssetsLoader.AssetLocation location { get; internal init; }
        }

        public static JsonNode global => Get(Key_Global, true);
        public static JsonNode locale => Get(Key_Locale, true);

        public static JsonNode builtin
        {
            get
            {
                using BuiltinScope scope = BuiltinScope.Enter();
                return Get(Key_Builtin, true);
            }
        }

        public static JsonNode Get(string? name, bool isMandatory) => _Get(name, isMandatory).json;
        public static JsonNode Get(string? name, out long version) => Get(name, out version, out _, out _);
        public static JsonNode Get(string? name, out long version, out bool builtin) => Get(name, out version, out builtin, out _);

        public static JsonNode Get(string? name, out long version, out bool builtin, out StreamingAssetsLoader.AssetLocation location) =>
            Get(name, true, out version, out builtin, out location);

        public static JsonNode Get(string? name, bool isMandatory, out long version, out bool builtin, out StreamingAssetsLoader.AssetLocation location)
        {
            Item item = _Get(name, isMandatory);
            (version, builtin, location) = (1, item.builtin, item.location);
            return item.json;
        }

        /// <summary>The name when the file was known, else an empty text. The next request reads it anew.</summary>
        public static string Unload(string? name)
        {
            name = Normalise(name);
            return _table.Remove(_NameToKey(name)) ? name : "";
        }

        /// <summary>After a patch: what came from the old copy is read anew.</summary>
        public static int RemoveAllNonBuiltinConfigs()
        {
            int before = _table.Count;
            foreach ((string key, Item item) in _table)
            {
                if (!item.builtin) _table.Remove(key);
            }
            return before - _table.Count;
        }

        public static bool IsDirty(string? name, bool defaultValue) => IsDirty(name, out _, defaultValue);

        public static bool IsDirty(string? name, out long version, bool defaultValue)
        {
            bool isKnown = _table.ContainsKey(_NameToKey(Normalise(name)));
            version = isKnown ? 1 : 0;
            return !isKnown && defaultValue;
        }

        /// <summary>Always false: the game writes no settings files, changes hold for the run.</summary>
        public static bool Save(string? name, bool pingFile = false, Func<string, string, int, object?, object?>? hook = null, object? context = null) => false;

        static string Normalise(string? name) => name == null || name.Equals(Key_Global, StringComparison.OrdinalIgnoreCase) ? Key_Global : name;

        static string _GetFileName(string name) => name.Contains('.') ? name : name + Ext;

        static string _NameToKey(string name)
        {
            string key = StringUtils.CombinePath(StreamingAssetsLoader.streamingAssetsPathOverride, name);
            return BuiltinScope.current > 0 || name == Key_Builtin ? "[builtin] " + key : key;
        }

        static Item _Get(string? name, bool isMandatory)
        {
            name = Normalise(name);
            string key = _NameToKey(name);
            if (_table.TryGetValue(key, out Item? known)) return known;
            if (name.Equals(Key_Builtin, StringComparison.OrdinalIgnoreCase)) isMandatory &= OpenWriteScope.current != 0;
            Item item = Load(name, isMandatory);
            _table.Add(key, item);
            return item;
        }

        static Item Load(string name, bool isMandatory)
        {
            string callstack = UDebug.GetCallStack(1);
            ULogFile.Shared.instance.Log("ApplicationStreamingAssetsLoader.Config.Load: '{0}'\n{1}", name, callstack);
            bool builtin = BuiltinScope.current > 0;
            using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            string text = StreamingAssetsLoader.LoadText(_GetFileName(name), ref builtin, out StreamingAssetsLoader.AssetLocation location, true, isMandatory);
            JsonNode? json = Parse(name, text);
            if (json == null && location.type == StreamingAssetsLoader.AssetLocation.Type.PersistentFile)
            {
                // A patch that was broken off can leave a part of the file. It still counts as patched: the next patch mends it.
                bool installed = true;
                text = StreamingAssetsLoader.LoadText(_GetFileName(name), ref installed, out location, true, isMandatory);
                json = Parse(name, text);
            }
            json ??= Miss(name, isMandatory, isDamaged: text.Length > 0);
            json[NameMember] = name;
            return new Item(name, json) { builtin = builtin, callstack = callstack, location = location };
        }

        /// <summary>Null for a file that is missing or damaged.</summary>
        static JsonNode? Parse(string name, string text)
        {
            if (text.Length == 0) return null;
            if (JsonNode.TryParse(text, out JsonNode? json, out string error) && json.IsObject) return json;
            if (error.Length > 0) ULogFile.Shared.instance.LogError("'{0}' is no valid JSON: {1}", name, error);
            return null;
        }

        /// <summary>An empty object; silently for a file that need not be there.</summary>
        static JsonNode Miss(string name, bool isMandatory, bool isDamaged)
        {
            const string message = "ApplicationStreamingAssetsLoader: config '{0}' does not exist!";
            if (isMandatory) ULogFile.Shared.instance.LogError(message, name);
            else if (isDamaged) ULogFile.Shared.instance.LogWarning(message, name);
            return JsonNode.NewObject();
        }
    }
}
