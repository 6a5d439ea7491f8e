namespace Engine;

/// <summary>The part of the frame in which a <see cref="RoutineRunner"/> steps a routine.</summary>
public enum RoutineSegment { Update, LateUpdate }
