/*
 * Restores the heap order after a node is added, moved into a gap or given another priority.
 * OnNodeUpdated picks the direction; the cascades then shift the nodes on the path by one level
 * each and write the moving node last. Place keeps slot and QueueIndex in step, which Holds relies
 * on.
 */
namespace Morvek.Base;

partial class FastPriorityQueue<T>
{
    /// <summary>Whether the node is here and not in another queue, which its index alone does not tell.</summary>
    bool Holds(T node)
    {
        int index = node.QueueIndex;
        return index > 0 && index <= _numNodes && _nodes[index] == node;
    }

    void OnNodeUpdated(T node)
    {
        int index = node.QueueIndex;
        // The root has no parent to compare with; slot 5 compares with slot 2.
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
            // With four nodes, slot 2 has only child 4, so slot 5 must not be read.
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
        // CompareTo cannot overflow as a subtraction of distant priorities could.
        int difference = higher.Priority.CompareTo(lower.Priority);
        return difference < 0 || (difference == 0 && higher.InsertionIndex < lower.InsertionIndex);
    }
}
