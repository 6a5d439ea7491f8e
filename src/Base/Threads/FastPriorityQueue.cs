using System;
using System.Collections;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A heap of nodes, smallest priority first and first come first served among equals. It takes no lock.</summary>
public sealed class FastPriorityQueue<T>(int maxNodes, bool growAble) : IEnumerable<T>
    where T : FastPriorityQueueNode<T>
{
    /// <summary>The heap from slot 1 on: the children of slot n are 2n and 2n + 1.</summary>
    T?[] _nodes = new T?[maxNodes + 1];
    int _numNodes;
    int _numNodesEverEnqueued;
    readonly bool _growAble = growAble;

    public int Count => _numNodes;

    public int MaxSize => _nodes.Length - 1;

    public T? First => _numNodes == 0 ? null : _nodes[1];

    /// <summary>Adds a node that is in no queue; one that is queued stays as it is.</summary>
    public void Enqueue(T node, int priority)
    {
        if (node.QueueIndex >= 0) return;
        if (_numNodes >= MaxSize)
        {
            if (!_growAble) throw new InvalidOperationException($"The queue is full: it holds {MaxSize} nodes and may not grow.");
            Resize(Math.Max(1, 2 * MaxSize));
        }
        node.Priority = priority;
        node.InsertionIndex = _numNodesEverEnqueued++;
        Place(node, ++_numNodes);
        CascadeUp(node);
    }

    public T Dequeue()
    {
        T first = First ?? throw new InvalidOperationException("The queue is empty.");
        Remove(first);
        return first;
    }

    /// <summary>Gives a node of this queue another priority; false when it is not in the queue.</summary>
    public bool UpdatePriority(T node, int priority)
    {
        if (!Holds(node)) return false;
        node.Priority = priority;
        OnNodeUpdated(node);
        return true;
    }

    public void Remove(T node)
    {
        if (!Holds(node)) return;
        int index = node.QueueIndex;
        T last = _nodes[_numNodes]!;
        _nodes[_numNodes--] = null;
        node.QueueIndex = -1;
        if (node == last) return;
        Place(last, index);
        OnNodeUpdated(last);
    }

    /// <summary>Makes room for a number of nodes, but never drops one that is queued.</summary>
    public void Resize(int maxNodes) => Array.Resize(ref _nodes, Math.Max(maxNodes, _numNodes) + 1);

    /// <summary>The nodes as the heap holds them, which is not the order of their priorities.</summary>
    public IEnumerator<T> GetEnumerator()
    {
        for (int i = 1; i <= _numNodes; i++) yield return _nodes[i]!;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Whether the node is here and not in another queue, which its index alone does not tell.</summary>
    bool Holds(T node)
    {
        int index = node.QueueIndex;
        return index > 0 && index <= _numNodes && _nodes[index] == node;
    }

    void OnNodeUpdated(T node)
    {
        int index = node.QueueIndex;
        if (index > 1 && HasHigherPriority(node, _nodes[index / 2]!)) CascadeUp(node);
        else CascadeDown(node);
    }

    void CascadeUp(T node)
    {
        int index = node.QueueIndex;
        for (; index > 1 && !HasHigherPriority(_nodes[index / 2]!, node); index /= 2) Place(_nodes[index / 2]!, index);
        Place(node, index);
    }

    void CascadeDown(T node)
    {
        int index = node.QueueIndex;
        while (2 * index <= _numNodes)
        {
            int child = 2 * index;
            if (child < _numNodes && HasHigherPriority(_nodes[child + 1]!, _nodes[child]!)) child++;
            if (!HasHigherPriority(_nodes[child]!, node)) break;
            Place(_nodes[child]!, index);
            index = child;
        }
        Place(node, index);
    }

    void Place(T node, int index)
    {
        _nodes[index] = node;
        node.QueueIndex = index;
    }

    static bool HasHigherPriority(T higher, T lower)
    {
        int difference = higher.Priority.CompareTo(lower.Priority);
        return difference < 0 || (difference == 0 && higher.InsertionIndex < lower.InsertionIndex);
    }
}
