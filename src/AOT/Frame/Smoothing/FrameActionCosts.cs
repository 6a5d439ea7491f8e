/*
 * Estimates the cost of a key from its earlier runs. The dictionary finds the key's node and the
 * list holds the same nodes in order of use, so Find and Learn both move a known key to the front.
 * The two must change together.
 */
using System.Collections.Generic;

namespace ZUVovadar;

/// <summary>What actions cost so far, by key. The key that was not used for longest gives way (LRU).</summary>
sealed class FrameActionCosts(int most)
{
    const float TimeCostSmoothFactor = 0.5f, LeastCost = 0.0001f;

    struct FrameActionTimeCostRecord
    {
        public int key;
        public float timeCost;
    }

    readonly LinkedList<FrameActionTimeCostRecord> _latestFirst = new();
    readonly Dictionary<int, LinkedListNode<FrameActionTimeCostRecord>> _byKey = new(most);

    internal float Find(int key) => TryUse(key, out var node) ? node!.Value.timeCost : 0;

    internal void Learn(int key, float cost)
    {
        // Goes halfway to the new cost: 0.010 and then 0.020 give 0.015. ValueRef changes the
        // struct inside the node.
        if (TryUse(key, out var known)) known!.ValueRef.timeCost += (cost - known.ValueRef.timeCost) * TimeCostSmoothFactor;
        else if (cost > LeastCost) Add(key, cost);
    }

    bool TryUse(int key, out LinkedListNode<FrameActionTimeCostRecord>? node)
    {
        if (!_byKey.TryGetValue(key, out node)) return false;
        _latestFirst.Remove(node);
        _latestFirst.AddFirst(node);
        return true;
    }

    void Add(int key, float cost)
    {
        LinkedListNode<FrameActionTimeCostRecord> node;
        if (_byKey.Count < most) node = new(default);
        else
        {
            // The node is reused, so its old key must leave the dictionary before the value is
            // overwritten.
            node = _latestFirst.Last!;
            _latestFirst.RemoveLast();
            _byKey.Remove(node.Value.key);
        }
        node.Value = new FrameActionTimeCostRecord { key = key, timeCost = cost };
        _latestFirst.AddFirst(node);
        _byKey.Add(key, node);
    }
}
