/*
 * Gathers the nodes that one node's tick wakes, each id once and in order of waking; BaseFlow
 * clears it before every node's turn and copies the list out after it.
 */
using System.Collections.Generic;

namespace NodeGraph;

/// <summary>What the tick of one node has woken.</summary>
public sealed class FlowContext(BaseFlow flow)
{
    readonly BaseFlow _flow = flow;
    readonly List<BaseNode> _activeNodes = [];
    readonly HashSet<int> _nodeCheck = [];

    public BaseFlow flow => _flow;
    public List<BaseNode> activeNodes => _activeNodes;

    public void TryAddNode(BaseNode node)
    {
        if (_nodeCheck.Add(node.id)) _activeNodes.Add(node);
    }

    public void Reset()
    {
        _activeNodes.Clear();
        _nodeCheck.Clear();
    }
}
