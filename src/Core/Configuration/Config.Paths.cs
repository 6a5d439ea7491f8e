/*
 * Joins two names with a separator and finds values in a JSON tree by a path. Both public lookups
 * rest on one private walk, which tells success by its result; they turn a failure into null.
 */
using System;
using Engine;

namespace Morvek.Base;

public static partial class ApplicationStreamingAssetsLoader
{
    public static partial class Config
    {
        /// <summary>
        /// Adds the separator unless path1 already ends with it: "a" and "b" with "_" give "a_b",
        /// and so do "a_" and "b". An empty side gives the other one alone, without a separator.
        /// </summary>
        public static string CombineNoChecks(string? separator, string path1, string path2)
        {
            if (path1.Length == 0) return path2;
            if (path2.Length == 0) return path1;
            return string.IsNullOrEmpty(separator) || path1.EndsWith(separator, StringComparison.Ordinal) ? path1 + path2 : path1 + separator + path2;
        }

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
            // On each failure the outputs stay as just set: no value, the root as parent and the
            // whole path as field.
            if (json is not { IsObject: true } || string.IsNullOrEmpty(path)) return false;
            // Each character of the splitters parts the path by itself, and empty parts drop out,
            // so "/app//version" walks the same way as "app.version".
            string[] parts = path.Split((pathSplitters ?? PathSplitters).ToCharArray(), StringSplitOptions.RemoveEmptyEntries);
            JsonNode? node = parts.Length == 0 ? null : json, parent = null;
            foreach (string part in parts)
            {
                parent = node;
                // Members are looked up in objects only, so a path that leads through an array or
                // a text fails here.
                node = parent is { IsObject: true } ? parent[part] : null;
                if (node == null) return false;
            }
            if (node == null) return false;
            (value, valueParent, field) = (node, parent, parts[^1]);
            return true;
        }
    }
}
