namespace NodeGraph;

/// <summary>Something that a graph is stored in.</summary>
public interface IGraphSerializer
{
    GraphData graph { get; }
}
