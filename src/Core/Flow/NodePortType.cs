/*
 * Tells which of a node's two port lists is meant.
 */
namespace NodeGraph;

public enum NodePortType { Input = 0, Output = 1 }
