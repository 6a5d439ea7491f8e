using Engine;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public sealed partial class AssetsVersionManifest
{
    public sealed class Asset
    {
        /// <summary>Without folder, extension and digest.</summary>
        public string name = "";
        public int size;
        public string md5 = "";
        public uint crc32;
        /// <summary>Whatever a user of the manifest wants to remember; never stored.</summary>
        [NotStored] public Dataset? userData;
        [Stored] internal short path, ext;
        [NotStored] internal AssetsVersionManifest? _owner;
        [NotStored] internal string _fullPath = "";

        public string basePath => _owner is { pathList.Count: > 0 } ? _owner.pathList[path] : "";
        public string extension => _owner is { extList.Count: > 0 } ? _owner.extList[ext] : "";

        /// <summary>The file's path in the data folder.</summary>
        public string fullPath => _fullPath.Length > 0 ? _fullPath : _fullPath = Compose(_owner is { appendHash: true });

        /// <summary>The name under which the content server keeps the file.</summary>
        public override string ToString() => Compose(true);

        /// <summary>Throws on more folders or extensions than a manifest can hold.</summary>
        internal void SetPlace(int folder, int kind) => (path, ext) = (checked((short)folder), checked((short)kind));

        string Compose(bool withDigest)
        {
            if (_owner is not { pathList.Count: > 0 }) return name;
            string folder = basePath, kind = extension;
            return (folder.Length == 0 ? "" : folder + "/") + name + (withDigest && md5.Length > 0 ? "_" + md5 : "") + (kind.Length == 0 ? "" : "." + kind);
        }
    }
}
