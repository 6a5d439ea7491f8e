using System;
using System.IO;
using Engine;

namespace Morvek.Base;

// Copies of some data files are built into the program, so that it can start and report when no other place has them.
partial class StreamingAssetsLoader
{
    public const string FallbackResourcesRootName = "Default/__builtin__";

    [ThreadStatic] static int _fallbackToBuiltinResources;

    /// <summary>Above 0 the calling thread may get a built-in resource for a file that is nowhere else.</summary>
    public static int fallbackToBuiltinResources
    {
        get => _fallbackToBuiltinResources;
        set => _fallbackToBuiltinResources = value;
    }

    /// <summary>Allows built-in resources until the end of a block.</summary>
    public struct FallbackToBuiltinResources : IDisposable
    {
        /// <summary>1 while open, -1 once closed, 0 for one that was never opened.</summary>
        int valid;

        public static FallbackToBuiltinResources Scope()
        {
            _fallbackToBuiltinResources++;
            return new FallbackToBuiltinResources { valid = 1 };
        }

        public void Dispose()
        {
            if (valid > 0) _fallbackToBuiltinResources--;
            valid = -1;
        }
    }

    static TextAssetStream? OpenBuiltinResource(string path)
    {
        if (!Utils.CheckForMainThread())
        {
            ULogFile.Shared.instance.LogError("StreamingAssetsLoader can not fallback to Engine builtin resources in background thread.");
            return null;
        }
        var asset = Resources.Load<TextAsset>(Path.ChangeExtension($"{FallbackResourcesRootName}/{path}", null));
        return asset == null || asset.data.IsEmpty ? null : new TextAssetStream(asset);
    }

    /// <summary>The bytes of a text resource, which is freed with the stream.</summary>
    sealed class TextAssetStream(TextAsset asset) : MemoryStream(asset.bytes, writable: false)
    {
        protected override void Dispose(bool disposing)
        {
            base.Dispose(disposing);
            if (disposing) Resources.UnloadAsset(asset);
        }
    }
}
