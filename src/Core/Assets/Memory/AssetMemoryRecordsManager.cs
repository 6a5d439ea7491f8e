/*
 * Counts references to assets under string or numeric ids and keeps the total size, overall and by
 * type. AddRef creates a record at the first reference and charges its size once; DecRef takes the
 * size off again with the last one and returns the record to the pool. Beside that stands a set of
 * loaded AssetObjects, with its own version number and events, which does not touch the sizes.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>How much memory the loaded assets take, each counted once however many use it; and which asset records there are.</summary>
public sealed class AssetMemoryRecordsManager : Singleton<AssetMemoryRecordsManager>
{
    /// <summary>
    /// The totals are indexed by the value of the enum, so its values must lie between 0 and the
    /// count less one.
    /// </summary>
    static readonly int s_typeCount = Enum.GetValues<AssetType>().Length;

    readonly Dictionary<string, AssetRef> _sRecords = [];
    readonly Dictionary<ulong, AssetRef> _iRecords = [];
    readonly HashSet<AssetObject> _loadedAssets = [];
    readonly long[] _totalTypedSize = new long[s_typeCount];
    long _totalSize;
    int _version, _loadedAssetsVersion;

    public BetterEvent<AssetObject> onAssetLoaded, onAssetUnload;

    static AssetMemoryRecordsManager()
    {
        SimplePool<AssetRef>.CreateInstance = static () => new AssetRef();
        SimplePool<AssetRef>.DtorFunc = static record => record.Reset();
    }

    public sealed class AssetRef
    {
        internal AssetType _type;
        internal long _size;
        internal int _refCount;
        /// <summary>
        /// The object first seen under the id. It is only compared, to notice an asset that was
        /// loaded twice.
        /// </summary>
        internal EngineObject? _obj;

        public AssetType type => _type;
        public long size => _size;

        internal void Reset() => (_type, _size, _refCount, _obj) = (0, 0, 0, null);
    }

    public object? userData { get; set; }
    public long totalSize => _totalSize;
    public IReadOnlyCollection<AssetObject> loadedAssets => _loadedAssets;
    public int loadedAssetsVersion => _loadedAssetsVersion;
    /// <summary>Changes with every reference.</summary>
    public int version => _version;

    public long GetTotalSize(AssetType type) => _totalTypedSize[(int)type];
    public AssetRef? Find(string id) => _sRecords.GetValueOrDefault(id);

    /// <summary>Gives the new count.</summary>
    public int AddRef(string? id, EngineObject? obj, AssetType type, long size)
    {
        if (string.IsNullOrEmpty(id)) return 0;
        // Only the first reference sets type and size. Two calls with size 100 give a count of 2
        // and add 100 to the total, not 200.
        if (!_sRecords.TryGetValue(id, out AssetRef? record)) _sRecords[id] = record = NewRecord(type, size);
        return Take(record, obj, size);
    }

    public int AddRef(ulong id, EngineObject? obj, AssetType type, long size)
    {
        // Unlike an empty string, the number 0 is not turned away here; callers that use it for
        // "not charged" must check it themselves.
        if (!_iRecords.TryGetValue(id, out AssetRef? record)) _iRecords[id] = record = NewRecord(type, size);
        return Take(record, obj, size);
    }

    /// <summary>Gives the new count, or -1 when there is no such record.</summary>
    public int DecRef(string? id) => string.IsNullOrEmpty(id) ? -1 : GiveBack(_sRecords, id);
    public int DecRef(ulong id) => GiveBack(_iRecords, id);

    /// <summary>From now on assets may be loaded a second time, beside those that are in use: their bundles were replaced.</summary>
    public void ForgetObjects()
    {
        // With no object to compare, Take accepts the next one that comes. Counts and sizes stay
        // as they are.
        foreach (AssetRef record in _sRecords.Values) record._obj = null;
        foreach (AssetRef record in _iRecords.Values) record._obj = null;
    }

    /// <summary>
    /// Tell always gives true, so the result says whether the set changed. An object that is
    /// already in it raises no event.
    /// </summary>
    public bool RecordAssetObject(AssetObject o) => _loadedAssets.Add(o) && Tell(onAssetLoaded, o);
    public bool RemoveAssetObject(AssetObject o) => _loadedAssets.Remove(o) && Tell(onAssetUnload, o);

    AssetRef NewRecord(AssetType type, long size)
    {
        AssetRef record = SimplePool<AssetRef>.sharedInstance.Allocate();
        (record._type, record._size) = (type, size);
        _totalSize += size;
        _totalTypedSize[(int)type] += size;
        return record;
    }

    int Take(AssetRef record, EngineObject? obj, long size)
    {
        if (obj != null)
        {
            // An object that was loaded again replaces its destroyed predecessor.
            if (record._obj == null) record._obj = obj;
            // A file can bring several: a picture and its sprites.
            UDebug.Ensure(record._obj == obj || record._obj.GetType() != obj.GetType(), "ref");
        }
        UDebug.Ensure(size == record._size, "size");
        _version++;
        return ++record._refCount;
    }

    int GiveBack<TKey>(Dictionary<TKey, AssetRef> records, TKey id) where TKey : notnull
    {
        if (!records.TryGetValue(id, out AssetRef? record)) return -1;
        _version++;
        if (--record._refCount > 0) return record._refCount;
        // The size is taken from the record and not from the caller, so exactly what NewRecord
        // added comes off.
        _totalSize -= record._size;
        _totalTypedSize[(int)record._type] -= record._size;
        // The id has to go before the record is freed, or it would still lead to a record that the
        // pool can give to another asset.
        records.Remove(id);
        SimplePool<AssetRef>.sharedInstance.Free(ref record!);
        return 0;
    }

    bool Tell(in BetterEvent<AssetObject> listeners, AssetObject o)
    {
        // Raised before the listeners run, so they already see the new version. A listener that
        // throws is logged and does not undo the change to the set.
        _loadedAssetsVersion++;
        try
        {
            listeners.Invoke(o);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        return true;
    }
}
