using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core.Internal;

partial class AssetBundleManifest
{
    public sealed class BundleInfo(string id)
    {
        public readonly string id = id;
        /// <summary>The number by which the running program knows the bundle.</summary>
        public readonly ulong guid = StringUtils.ParseGUID(id);
        /// <summary>In the order of loading; null without any.</summary>
        public List<BundleInfo>? deps;
        public ulong[]? depGuids;
        public Flags flags;
        public AssetType assetType = AssetType.Mix;
        public int assetTypeMask;
        public short initGCGen;
        /// <summary>Its place among the bundles of the manifest.</summary>
        public short index = -1;
        public string? fullPath;
        /// <summary>The bundle lies in the installed package.</summary>
        public bool fromStream;
        public object? userData;
        public Hash128 fileHash;
        public DebugInfo? debugInfo;

        /// <summary>Where the bundle's contents come from; known to debug manifests only.</summary>
        public string path => debugInfo?.path ?? "";
        public string name => path;
        public string nameId => path.Length > 0 ? path : id;

        /// <summary>Nothing needs the bundle, and it needs nothing.</summary>
        public bool isIsolated => (flags & Flags.Ref_0) != 0 && depGuids is not { Length: > 0 };
        public bool isDeprecated => (flags & Flags.Deprecated) != 0;
        public bool isDefault => (flags & Flags.DefaultBundle) != 0;
        public bool loadFromMemory => (flags & Flags.LoadFromMemory) != 0;
        public bool immortal => (flags & Flags.Immortal) != 0;
        public bool withFileHash => (flags & Flags.WithFileHash) != 0;

        /// <summary>The bundle and what it needs, a line for each.</summary>
        public string DumpToText(string? title)
        {
            var text = new StringBuilder();
            if (!string.IsNullOrEmpty(title)) text.AppendLine(title);
            AppendLine(text, "", this);
            if (deps == null) return text.ToString();
            text.AppendLine("  Dependencies:");
            foreach (BundleInfo dependency in deps) AppendLine(text, "    ", dependency);
            return text.ToString();
        }

        public JsonNode ToJSON()
        {
            JsonNode json = JsonNode.NewObject();
            json.Add("id", id);
            if (debugInfo != null) json.Add("path", path);
            json.Add("assetType", assetType.ToString());
            json.Add("flags", StringUtils.EnumFlagsToString(flags, true));
            return json;
        }

        static void AppendLine(StringBuilder text, string indent, BundleInfo bundle) => text.Append(indent)
            .Append($"id = {bundle.id}, type = {bundle.assetType}, flags = {StringUtils.EnumFlagsToString(bundle.flags, true)}, ")
            .AppendLine($"pathId = {bundle.debugInfo?.path ?? "??"}");
    }
}
