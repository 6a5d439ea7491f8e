/*
 * LoadQueue turns these into milliseconds per frame: 1, 2, 4 and 30.
 */
namespace Engine;

public enum ThreadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 }
