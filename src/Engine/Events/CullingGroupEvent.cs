namespace Engine;

/// <summary>Argument type of events that scenes store; the engine raises none.</summary>
public readonly record struct CullingGroupEvent(int index, bool isVisible, bool wasVisible);
