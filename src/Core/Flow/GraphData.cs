using System.Collections.Generic;
using Engine;

namespace NodeGraph;

/// <summary>Nodes and their links as an editor has stored them.</summary>
public sealed class GraphData
{
    EnterNode? _enterNode;
    [Stored] readonly List<BaseNode> m_nodes = [];
    [Stored] readonly List<PortConnection> m_connections = [];

    public List<BaseNode> nodes => m_nodes;
    public EnterNode? enterNode => _enterNode;

    void OnAfterDeserialize() => OnDeserialize();

    /// <summary>Makes the ports and links that the stored data describes. A link to something that is not there is left out.</summary>
    public void OnDeserialize()
    {
        // Nodes of a class that no longer exists.
        m_nodes.RemoveAll(static node => node is null);
        var byId = new Dictionary<int, BaseNode>();
        foreach (BaseNode node in m_nodes)
        {
            node.Reset();
            byId[node.id] = node;
            if (node is EnterNode enter) _enterNode = enter;
        }
        foreach (PortConnection link in m_connections)
        {
            if (!byId.TryGetValue(link.inputNodeId, out BaseNode? to) || !byId.TryGetValue(link.outputNodeId, out BaseNode? from)) continue;
            if (to.GetPort(NodePortType.Input, link.inputPortName) is not { } input) continue;
            if (from.GetPort(NodePortType.Output, link.outputPortName) is not { } output) continue;
            input.LinkTo(output);
            output.LinkTo(input);
        }
    }
}

/// <summary>Something that a graph is stored in.</summary>
public interface IGraphSerializer
{
    GraphData graph { get; }
}

/// <summary>A graph that belongs to an object of a scene.</summary>
public sealed class GraphComponent : Behaviour, IGraphSerializer
{
    [Stored] GraphData? m_graph;

    public GraphData graph => m_graph ??= new GraphData();
}

/// <summary>A graph that stands for itself.</summary>
public sealed class GraphScriptable : DataAsset, IGraphSerializer
{
    [Stored] GraphData? m_graph;

    public GraphData graph => m_graph ??= new GraphData();
}
