using System;

namespace NodeGraph;

/// <summary>Where the editor's creation menu offers a node, and under which title.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NodeMenuAttribute(string path, string title) : Attribute
{
    public string menuPath { get; } = path;
    public string nodeTitle { get; } = title;
}
