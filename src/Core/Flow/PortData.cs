namespace NodeGraph;

/// <summary>How a port looks in the editor.</summary>
public struct PortData(string name, bool multiLink = false)
{
    public string name = name;
    /// <summary>The editor lets it have several links.</summary>
    public bool multiLink = multiLink;
    public bool vertical;
}
