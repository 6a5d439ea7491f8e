using Engine;

namespace NodeGraph;

/// <summary>A graph that stands for itself.</summary>
public sealed class GraphScriptable : DataAsset, IGraphSerializer
{
    [Stored] GraphData? m_graph;

    public GraphData graph => m_graph ??= new GraphData();
}
