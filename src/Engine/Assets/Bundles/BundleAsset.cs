using System;
using System.Threading.Tasks;

namespace Engine;

/// <summary>An asset of an open bundle, with the objects it was last loaded as. Main thread.</summary>
sealed class BundleAsset(BundleContents contents, BundleEntry entry)
{
    WeakReference<LoadedAsset>? _loaded;
    /// <summary>Set while the loader runs: what the asset refers to may refer back to it.</summary>
    LoadedAsset? _loading;
    /// <summary>The packed bytes, kept when the bundle closed while an object in use had its memory freed: the next use needs them.</summary>
    byte[]? _kept;

    internal BundleContents Contents => contents;

    internal BundleEntry Entry => entry;

    /// <summary>A scene's objects are made anew at every load.</summary>
    internal bool IsScene => entry.Type == nameof(Scene);

    /// <summary>An asset of the same id in a bundle that was opened earlier.</summary>
    internal BundleAsset? Older { get; set; }

    /// <summary>The objects of an earlier load that still live, also when some were unloaded; null when there are none.</summary>
    internal LoadedAsset? Loaded => _loaded != null && _loaded.TryGetTarget(out var loaded) ? loaded : null;

    /// <summary>Reads and decodes the bytes of the asset. Any thread.</summary>
    internal object Read() => AssetLoaders.Find(entry.Type).Decode(_kept is { } packed ? BundleFile.Unpack(entry, packed) : ReadFile(), entry.Path);

    /// <summary>Only bytes that are not as they were packed mean damage: sound ones that nothing can be made of are the same in every copy.</summary>
    byte[] ReadFile()
    {
        try
        {
            return contents.File.Read(entry);
        }
        catch
        {
            contents.IsDamaged = true;
            throw;
        }
    }

    /// <summary>The objects of the asset, made when they are not there; null when it cannot be read.</summary>
    internal LoadedAsset? Load(Task<object>? readAhead = null)
    {
        var loaded = _loading ?? Loaded;
        if (loaded != null && (loaded == _loading || loaded.IsWhole)) return loaded;
        _loading = loaded ?? new LoadedAsset(this);
        try
        {
            object content = readAhead != null ? readAhead.GetAwaiter().GetResult() : Read();
            AssetLoaders.Find(entry.Type).Load(new AssetReader(this, _loading, content));
            if (!IsScene) _loaded = new WeakReference<LoadedAsset>(_loading);
            _kept = null;
            return _loading;
        }
        catch (Exception failure)
        {
            Debug.LogError($"Asset '{entry.Path}' of {contents.Name} cannot be loaded: {failure.Message}");
            return null;
        }
        finally
        {
            _loading = null;
        }
    }

    /// <summary>Called before the bundle closes: keeps the packed bytes of an asset whose memory was freed.</summary>
    internal void KeepForReturn()
    {
        if (Loaded is not { HasFreed: true }) return;
        try
        {
            _kept = contents.File.ReadPacked(entry);
        }
        catch (Exception failure)
        {
            Debug.LogError($"Asset '{entry.Path}' of {contents.Name} was freed and cannot be read again: {failure.Message}");
        }
    }

    /// <summary>This bundle's own asset of that id, else the one of the bundle opened last.</summary>
    internal BundleAsset? FindReference(string id) => contents.FindById(id) ?? AssetCatalog.Find(id);
}
