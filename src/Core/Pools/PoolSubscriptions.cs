using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Instances of one template that are reserved for a subscriber who will need them soon. Unused ones are released after a while. As long as there are
/// any, the template's pool is locked.
/// </summary>
sealed class PoolSubscriptions(PrefabPool pool)
{
    const float TickInterval = 2;
    const int FewestReleased = 4, MostReleased = 16;

    /// <summary>Sorted by id; of several with one id, the newest is last.</summary>
    readonly List<Entry> _entries = [];
    Action? _ticker;
    bool _isTicking;
    float _timeLeft;

    readonly record struct Entry(ID64 id, Transform instance, float expireTime, int expireFrame);

    public int Count => _entries.Count;

    public void Add(Transform instance, SubscribeArgs args)
    {
        if (!_isTicking && (_isTicking = EngineUtils.RegisterGlobalLateUpdate(_ticker ??= () => Release(false), 0))) pool.Lock();
        float seconds = args.expireTime > 0 ? args.expireTime : SubscribeArgs.DefaultExpireTime;
        int frames = args.expireFrame > 0 ? args.expireFrame : SubscribeArgs.DefaultExpireFrame;
        _entries.Insert(EndOf(args.id), new Entry(args.id, instance, Time.time + seconds, Time.frameCount + frames));
    }

    /// <summary>Gives an instance back to the pool for the spawn that follows: the subscriber's own, or else, when the pool is empty, anybody's.</summary>
    public void TakeBack(ID64 id, bool isPoolEmpty)
    {
        if (_entries.Count == 0) return;
        int own = id.Value > 0 ? EndOf(id) - 1 : -1;
        if (own >= 0 && _entries[own].id == id && _entries[own].instance != null) TakeBack(own);
        else if (isPoolEmpty && _entries[^1].id == SubscribeArgs.GenericId) TakeBack(_entries.Count - 1);
    }

    /// <summary>Releases instances whose time has passed, a few at a time.</summary>
    /// <param name="now">Does not wait for the next turn.</param>
    public void Release(bool now)
    {
        _timeLeft -= Time.deltaTime;
        if (!now && _timeLeft >= 0) return;
        _timeLeft = TickInterval;
        if (_entries.Count == 0)
        {
            StopTicking();
            return;
        }
        int left = Math.Clamp(_entries.Count / 4, FewestReleased, MostReleased);
        for (int i = 0; i < _entries.Count && left > 0;)
        {
            Entry entry = _entries[i];
            if (entry.expireFrame >= Time.frameCount || entry.expireTime >= Time.time)
            {
                i++;
                continue;
            }
            TakeBack(i);
            left--;
        }
    }

    public void TakeAll(List<Transform> instances)
    {
        foreach (Entry entry in _entries) instances.Add(entry.instance);
        Clear();
    }

    public void Clear()
    {
        _entries.Clear();
        StopTicking();
    }

    void TakeBack(int index)
    {
        Transform instance = _entries[index].instance;
        _entries.RemoveAt(index);
        if (instance != null && pool.PutBack(instance)) pool.MarkFree(instance);
    }

    void StopTicking()
    {
        if (!_isTicking) return;
        _isTicking = false;
        EngineUtils.UnregisterGlobalLateUpdate(_ticker!, 0);
        pool.Unlock();
    }

    /// <summary>The index behind the last entry with this id.</summary>
    int EndOf(ID64 id)
    {
        int low = 0;
        for (int count = _entries.Count; count > 0;)
        {
            int half = count / 2;
            if (_entries[low + half].id.Value > id.Value) count = half;
            else (low, count) = (low + half + 1, count - half - 1);
        }
        return low;
    }
}
