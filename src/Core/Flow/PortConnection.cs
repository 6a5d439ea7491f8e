/*
 * Names each end by node id and port name, which GraphData resolves.
 */
namespace NodeGraph;

/// <summary>A stored link.</summary>
public sealed class PortConnection
{
    public string inputPortName = "";
    public string outputPortName = "";
    public int inputNodeId;
    public int outputNodeId;
}
