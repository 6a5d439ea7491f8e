namespace Morvek.Base;

/// <summary>
/// Tokens that their owner can revoke: it keeps an object in a pooled entry, gives copies of the handle away, and makes all of
/// them stale at once.
/// </summary>
public static class Veakref
{
    public static HandleRef<Dataset.Value> Alloc<T>(T value)
    {
        Dataset.Value entry = Dataset.Value.FromPool();
        entry.Write(value);
        return entry;
    }

    /// <summary>Moves the object to a new entry. Every handle on the old one is stale from now on, the caller's included.</summary>
    public static HandleRef<Dataset.Value> Realloc(ref HandleRef<Dataset.Value> oldVal)
    {
        Dataset.Value entry = Dataset.Value.FromPool();
        if (oldVal == HandleRef<Dataset.Value>.Null) return entry;
        Dataset.Value? old = oldVal;
        entry.CopyFrom(old);
        SimplePool<Dataset.Value>.sharedInstance.Free(ref old);
        oldVal.Reset();
        return entry;
    }

    public static bool Delete(ref HandleRef<Dataset.Value> val)
    {
        Dataset.Value? entry = val.refvalue;
        val.Reset();
        entry?.Dispose();
        return entry != null;
    }
}
