/*
 * Keeps a table from instance numbers to engine objects. GetInstanceID enters an object,
 * FindObjectFromInstanceID gives it back, and Release takes its entry out and can destroy the
 * object too. The entries are pooled Instance objects with a weak or a strong reference, and their
 * Living property decides whether an entry still counts. Dead ones leave when a lookup meets them
 * or a sweep collects them.
 */
using System;
using Engine;

namespace Morvek.Base;

/// <summary>Finds engine objects by their numbers. Most are held weakly: to be listed here keeps nothing alive.</summary>
public static class EngineObjectInstanceIDMapping
{
    /// <summary>
    /// The releaser hands an Instance back to the pool, so what is needed from an entry has to be
    /// read before its key is removed.
    /// </summary>
    static readonly DataCache<int, Instance> s_objects = new(
        sweeper: new GcFramebasedSweepingStrategy(-1), gen: GcFramebasedGenerationStrategy.sharedInstance,
        valueReleaser: static known => SimplePool<Instance>.sharedInstance.Free(ref known!), collectableFunc: AskCollectable,
        allocator: DataCache<int, Instance>.Allocator.Pooled);

    static EngineObjectInstanceIDMapping() =>
        (SimplePool<Instance>.CreateInstance, SimplePool<Instance>.DtorFunc) = (static () => new Instance(), static instance => instance.Reset());

    sealed class Instance
    {
        internal WeakReference<EngineObject>? _weakref;
        /// <summary>
        /// Set for callers that pass weakref: false; it keeps the object alive for as long as the
        /// entry holds it.
        /// </summary>
        internal EngineObject? _ref;
        internal int instanceID;

        /// <summary>Null once the object was destroyed, or collected.</summary>
        internal EngineObject? Living
        {
            get
            {
                EngineObject? found = _ref;
                if (found == null) _weakref?.TryGetTarget(out found);
                return found != null && found.instanceId == instanceID ? found : null;
            }
        }

        internal void Reset()
        {
            // The emptied weak reference is kept, so that the next use of this Instance needs no
            // new one.
            _weakref?.SetTarget(null!);
            (_ref, instanceID) = (null, 0);
        }
    }

    public static int GetInstanceID(EngineObject? obj, bool weakref)
    {
        if (obj == null) return 0;
        int key = obj.instanceId;
        if (s_objects.TryGetValue(key, out Instance? known, sweep: false))
        {
            if (ReferenceEquals(known.Living, obj))
            {
                // A strong request turns a weak entry into a strong one; a later weak request does
                // not turn it back.
                if (!weakref && known._ref == null) known._ref = obj;
                return key;
            }
            // The number is listed for an object that is gone or is not this one, so the old entry
            // makes way.
            s_objects.Remove(key);
        }
        Instance added = SimplePool<Instance>.sharedInstance.Allocate();
        added.instanceID = key;
        if (!weakref) added._ref = obj;
        else if (added._weakref == null) added._weakref = new WeakReference<EngineObject>(obj);
        else added._weakref.SetTarget(obj);
        s_objects.Add(key, added);
        return key;
    }

    public static EngineObject? FindObjectFromInstanceID(int instanceID)
    {
        if (instanceID == 0 || !s_objects.TryGetValue(instanceID, out Instance? known, sweep: false)) return null;
        EngineObject? living = known.Living;
        if (living == null) s_objects.Remove(instanceID);
        return living;
    }

    /// <summary>False when the number is not known.</summary>
    public static bool Release(int instanceID, bool destroy)
    {
        if (instanceID == 0 || !s_objects.TryGetValue(instanceID, out Instance? known, sweep: false)) return false;
        // Comes before the removal, since Living is read from the entry. The result is true even
        // if the object had died before.
        if (destroy) EngineObject.DestroyImmediate(known.Living);
        // It may be gone already: the object hears of its end, and can release its number itself.
        s_objects.Remove(instanceID);
        return true;
    }

    public static int Sweep(DataCacheSweepLevel level) => s_objects.Sweep(level);
    public static void Clear() => s_objects.Clear();

    /// <summary>Lets a sweep collect the entries of dead objects, one in each step.</summary>
    static DataCacheCollectableFlag AskCollectable(Instance known) =>
        known.Living != null ? DataCacheCollectableFlag.No : DataCacheCollectableFlag.Yes | DataCacheCollectableFlag.BreakCollect;
}
