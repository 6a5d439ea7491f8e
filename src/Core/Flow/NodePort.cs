using System.Collections.Generic;
using Engine;

namespace NodeGraph;

/// <summary>One end of links. Both ends know each other.</summary>
public sealed class NodePort(BaseNode? owner, PortData data)
{
    public readonly PortData data = data;
    public readonly BaseNode? owner = owner;
    public readonly List<NodePort> connections = [];

    bool _hasReportedLoop;

    public string portName => data.name;

    public void LinkTo(NodePort port)
    {
        if (!connections.Contains(port)) connections.Add(port);
    }

    public void Delink(NodePort port) => connections.Remove(port);

    /// <summary>Wakes the nodes at the other ends.</summary>
    public void Impulse(FlowContext ctx)
    {
        // A node that is woken may link others, which must wait, or cut links.
        int count = connections.Count;
        for (int i = 0; i < count && i < connections.Count; i++)
        {
            if (connections[i].owner is not { } woken) continue;
            woken.ImpulseInPort(connections[i].portName, ctx);
            ctx.TryAddNode(woken);
        }
    }

    /// <summary>Adds the nodes that lie behind this port, unless they are in the list.</summary>
    public void CollectConnectionNodes(List<BaseNode> list)
    {
        foreach (NodePort port in connections)
        {
            if (port.owner is not { } next) continue;
            if (next.IsBeingCollected)
            {
                if (!_hasReportedLoop) Debug.LogError($"The links of a node graph run in a circle through '{next.name}': the flow takes each node once.");
                _hasReportedLoop = true;
                continue;
            }
            if (list.Contains(next)) continue;
            list.Add(next);
            next.CollectConnectionNodes(list);
        }
    }
}

public enum NodePortType { Input = 0, Output = 1 }

/// <summary>How a port looks in the editor.</summary>
public struct PortData(string name, bool multiLink = false)
{
    public string name = name;
    /// <summary>The editor lets it have several links.</summary>
    public bool multiLink = multiLink;
    public bool vertical;
}

/// <summary>A stored link.</summary>
public sealed class PortConnection
{
    public string inputPortName = "";
    public string outputPortName = "";
    public int inputNodeId;
    public int outputNodeId;
}
