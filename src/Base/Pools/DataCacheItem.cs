namespace Morvek.Base;

/// <summary>An entry of a cache as its owner reports it.</summary>
public struct DataCacheItem<TKey, TValue> where TKey : notnull
{
    public TKey key;
    public TValue value;
    public int lastTouchedTime;
    public int livedTime;
    public int generation;
    public int immortalCount;
    public bool discarded;
    public int refCount;
    public float collectableWeight;
    public DataCache<TKey, TValue>? owner;
}
