/*
 * Turns the JSON text of a manifest into linked bundle records. Assets, bundles and dependencies
 * all get their records from Require, which creates one at the first mention, so a bundle may be
 * named before its own entry is read. The manifest must be empty beforehand; afterwards
 * RegisterBundles filters the dependencies and fills the table of guids.
 */
using System.Collections.Generic;
using System.IO;
using Engine;

namespace Morvek.Core.Internal;

partial class AssetBundleManifest
{
    /// <summary>Fills the tables of a manifest from its text. What can't be right ends it with an <see cref="InvalidDataException"/>.</summary>
    readonly struct Reader(AssetBundleManifest manifest, bool debugInfo)
    {
        public void Read(string source)
        {
            if (!JsonNode.TryParse(source, out JsonNode? root, out string error)) throw new InvalidDataException(error);
            if (!root.IsObject && !root.IsArray) throw new InvalidDataException("it is no object");
            if (root["header"] is { IsObject: true } header) manifest._target = header.Get("target", "");
            if (root["assets"] is { IsObject: true } assets) ReadAssets(assets);
            // Records that only assets have named then keep their default flags and type.
            if (root["bundles"] is not { IsObject: true } bundles) return;
            manifest._bundleArray.EnsureCapacity(bundles.Count);
            for (int i = 0; i < bundles.Count; i++) ReadBundle(Require(bundles.Names[i]), bundles.Children[i]);
        }

        void ReadAssets(JsonNode assets)
        {
            for (int i = 0; i < assets.Count; i++)
            {
                if (assets.Children[i] is not { IsString: true } id) continue;
                // The table ignores case, so two paths that differ only in case are refused too.
                if (!manifest._asset2bundleLut.TryAdd(assets.Names[i], Require(id.Text!)))
                    throw new InvalidDataException($"'{assets.Names[i]}' is there twice");
            }
        }

        void ReadBundle(BundleInfo bundle, JsonNode json)
        {
            if (!json.IsObject) return;
            bundle.flags = (Flags)json.Get("flags", 0);
            bundle.assetType = (AssetType)json.Get("etype", (int)AssetType.Mix);
            // Without a mask the bundle gets the single bit of its own type: type 3 gives 1 << 3 =
            // 8.
            bundle.assetTypeMask = json.Get("tmask", 1 << (int)bundle.assetType);
            if (debugInfo) ReadDebugInfo(bundle.debugInfo = new DebugInfo(), json);
            // Tests a flag, so the flags must have been set above.
            if (bundle.withFileHash && json.Get("fileHash", "") is { Length: > 0 } hash) bundle.fileHash = Hash128.Parse(hash);
            if (json["deps"] is { IsArray: true } dependencies) ReadDependencies(bundle, dependencies);
        }

        void ReadDependencies(BundleInfo bundle, JsonNode dependencies)
        {
            bundle.deps = new List<BundleInfo>(dependencies.Count);
            bundle.depGuids = new ulong[dependencies.Count];
            for (int i = 0; i < dependencies.Count; i++)
            {
                // The needed bundle may not have been read yet and still have default flags, which
                // is why dependencies are filtered only after reading.
                BundleInfo needed = Require(dependencies.Children[i].Text ?? "");
                bundle.deps.Add(needed);
                // Both lists keep the same order, so an index means the same bundle in each.
                bundle.depGuids[i] = needed.guid;
            }
        }

        void ReadDebugInfo(DebugInfo info, JsonNode json)
        {
            // One path is enough to mark the whole manifest; Reload passes the mark on to ask for
            // debug info again.
            if (json["path"] is { IsString: true }) manifest._debug = true;
            (info.crc, info.path, info.md5, info.type) = ((uint)json.Get("crc", 0L), json.Get("path", ""), json.Get("md5", ""), json.Get("type", ""));
            (info.assetFileVersion, info.typeTreeVersion) = (json.Get("fileVersion", 0), json.Get("typeVersion", 0));
            (info.assetFileHash, info.typeTreeHash) = (Hash128.Parse(json.Get("fileHash", "")), Hash128.Parse(json.Get("typeHash", "")));
        }

        /// <summary>The record of an id. Records are numbered in the order in which their ids appear.</summary>
        BundleInfo Require(string id)
        {
            if (manifest._bundles.TryGetValue(id, out BundleInfo? bundle)) return bundle;
            // The index is a short: with 32767 records the next still gets 32767, the largest; one
            // more would turn negative.
            if (manifest._bundleArray.Count > short.MaxValue) throw new InvalidDataException("it names too many bundles");
            bundle = new BundleInfo(string.Intern(id)) { index = (short)manifest._bundleArray.Count };
            manifest._bundleArray.Add(bundle);
            return manifest._bundles[bundle.id] = bundle;
        }
    }
}
