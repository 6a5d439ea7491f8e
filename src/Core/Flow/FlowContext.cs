using System.Collections.Generic;

namespace NodeGraph;

/// <summary>What the tick of one node has woken.</summary>
public sealed class FlowContext(BaseFlow flow)
{
    readonly BaseFlow m_flow = flow;
    readonly List<BaseNode> m_activeNodes = [];
    readonly HashSet<int> m_nodeCheck = [];

    public BaseFlow flow => m_flow;
    public List<BaseNode> activeNodes => m_activeNodes;

    public void TryAddNode(BaseNode node)
    {
        if (m_nodeCheck.Add(node.id)) m_activeNodes.Add(node);
    }

    public void Reset()
    {
        m_activeNodes.Clear();
        m_nodeCheck.Clear();
    }
}
