using System;
using Engine;

namespace ZUVovadar;

/// <summary>
/// The state of a small game pad in two masks. The lowest eight bits of each are what is held, the next eight what went down in this frame, and the eight
/// above what came up.
/// </summary>
public static class SimpleInput
{
    internal const int Mask = 0xff, Down = 8, Up = 16;

    [Flags]
    public enum Direction { None = 0, Up = 1, Down = 2, Left = 4, Right = 8, Foward = 16, Back = 32 }

    [Flags]
    public enum Button { None = 0, A = 1, B = 2, X = 4, Y = 8 }

    public class EngineEvent_OnDirectionChanged : EngineEvent<Direction>;
    public class EngineEvent_OnButtonChanged : EngineEvent<Button>;
}
