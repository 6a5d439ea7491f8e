using Engine;

namespace NodeGraph;

/// <summary>A graph that belongs to an object of a scene.</summary>
public sealed class GraphComponent : Behaviour, IGraphSerializer
{
    [Stored] GraphData? m_graph;

    public GraphData graph => m_graph ??= new GraphData();
}
