using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>How much memory the loaded assets take, each counted once however many use it; and which asset records there are.</summary>
public sealed class AssetMemoryRecordsManager : Singleton<AssetMemoryRecordsManager>
{
    static readonly int TypeCount = Enum.GetValues<AssetType>().Length;

    readonly Dictionary<string, AssetRef> m_sRecords = [];
    readonly Dictionary<ulong, AssetRef> m_iRecords = [];
    readonly HashSet<AssetObject> m_loadedAssets = [];
    readonly long[] m_totalTypedSize = new long[TypeCount];
    long m_totalSize;
    int m_version, m_loadedAssetsVersion;

    public BetterEvent<AssetObject> onAssetLoaded, onAssetUnload;

    static AssetMemoryRecordsManager()
    {
        SimplePool<AssetRef>.CreateInstance = static () => new AssetRef();
        SimplePool<AssetRef>.DtorFunc = static record => record.Reset();
    }

    public sealed class AssetRef
    {
        internal string? _sid;
        internal ulong _id = ulong.MaxValue;
        internal AssetType _type;
        internal long _size;
        internal int _refCount;
        internal EngineObject? _obj;

        public AssetType type => _type;
        public long size => _size;

        internal void Reset() => (_sid, _id, _type, _size, _refCount, _obj) = (null, ulong.MaxValue, 0, 0, 0, null);
    }

    public object? userData { get; set; }
    public long totalSize => m_totalSize;
    public IReadOnlyCollection<AssetObject> loadedAssets => m_loadedAssets;
    public int loadedAssetsVersion => m_loadedAssetsVersion;
    /// <summary>Changes with every reference.</summary>
    public int version => m_version;

    public long GetTotalSize(AssetType type) => m_totalTypedSize[(int)type];
    public AssetRef? Find(string id) => m_sRecords.GetValueOrDefault(id);

    /// <summary>Gives the new count.</summary>
    public int AddRef(string? id, EngineObject? obj, AssetType type, long size)
    {
        if (string.IsNullOrEmpty(id)) return 0;
        if (!m_sRecords.TryGetValue(id, out AssetRef? record)) m_sRecords[id] = record = NewRecord(id, ulong.MaxValue, type, size);
        return Take(record, obj, size);
    }

    public int AddRef(ulong id, EngineObject? obj, AssetType type, long size)
    {
        if (!m_iRecords.TryGetValue(id, out AssetRef? record)) m_iRecords[id] = record = NewRecord(null, id, type, size);
        return Take(record, obj, size);
    }

    /// <summary>Gives the new count, or -1 when there is no such record.</summary>
    public int DecRef(string? id) => string.IsNullOrEmpty(id) ? -1 : GiveBack(m_sRecords, id);
    public int DecRef(ulong id) => GiveBack(m_iRecords, id);

    public bool RecordAssetObject(AssetObject o) => m_loadedAssets.Add(o) && Tell(onAssetLoaded, o);
    public bool RemoveAssetObject(AssetObject o) => m_loadedAssets.Remove(o) && Tell(onAssetUnload, o);

    AssetRef NewRecord(string? sid, ulong id, AssetType type, long size)
    {
        AssetRef record = SimplePool<AssetRef>.sharedInstance.Allocate();
        (record._sid, record._id, record._type, record._size) = (sid, id, type, size);
        m_totalSize += size;
        m_totalTypedSize[(int)type] += size;
        return record;
    }

    int Take(AssetRef record, EngineObject? obj, long size)
    {
        if (obj != null)
        {
            // One that was loaded anew takes the place of its destroyed predecessor.
            if (record._obj == null) record._obj = obj;
            UDebug.Ensure(record._obj == obj, "ref");
        }
        UDebug.Ensure(size == record._size, "size");
        m_version++;
        return ++record._refCount;
    }

    int GiveBack<TKey>(Dictionary<TKey, AssetRef> records, TKey id) where TKey : notnull
    {
        if (!records.TryGetValue(id, out AssetRef? record)) return -1;
        m_version++;
        if (--record._refCount > 0) return record._refCount;
        m_totalSize -= record._size;
        m_totalTypedSize[(int)record._type] -= record._size;
        records.Remove(id);
        SimplePool<AssetRef>.sharedInstance.Free(ref record!);
        return 0;
    }

    bool Tell(in BetterEvent<AssetObject> listeners, AssetObject o)
    {
        m_loadedAssetsVersion++;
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
