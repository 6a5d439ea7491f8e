using Engine;

namespace Morvek.Core.Internal;

partial class AssetBundleManifest
{
    /// <summary>The sources that a bundle was built from.</summary>
    public sealed class DebugInfo
    {
        public uint crc;
        public string path = "", md5 = "", type = "";
        public int assetFileVersion, typeTreeVersion;
        public Hash128 assetFileHash, typeTreeHash;
    }
}
