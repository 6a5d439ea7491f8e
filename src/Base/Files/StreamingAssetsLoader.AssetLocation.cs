using System.IO;

namespace Morvek.Base;

partial class StreamingAssetsLoader
{
    /// <summary>Where the bytes of a file came from.</summary>
    public struct AssetLocation(AssetLocation.Type type, string pathOrUrl)
    {
        public enum Type
        {
            Unknown = 0,
            /// <summary>A file of the installed data.</summary>
            BuiltinFile = 1,
            /// <summary>A file of the copy that the patch system keeps.</summary>
            PersistentFile = 2,
            /// <summary>An entry of the installed package.</summary>
            BuiltinPackage = 3,
            /// <summary>A file of the data package.</summary>
            ExternalPackage = 4,
            Web = 5,
            BuiltinResources = 6,
            ExternalFile = 7,
        }

        public static readonly AssetLocation Empty = new(Type.Unknown, "");

        public Type type = type;
        /// <summary>A full path for files, the path that was asked for with packages and resources.</summary>
        public string pathOrUrl = pathOrUrl;

        public readonly bool isFile => type is Type.BuiltinFile or Type.PersistentFile or Type.ExternalFile && File.Exists(pathOrUrl);
    }
}
