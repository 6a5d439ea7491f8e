namespace Morvek.GameManager;

public enum StateType { New = 0, TransIn = 1, Running = 2, Suspend = 3, TransOut = 4, Exited = 5 }

/// <summary>What becomes of the states below while a state is above them.</summary>
public enum ReservedAction { Suspend = 0, OnlyTick = 1, OnlyRender = 2, TickAndRender = 3, Terminate = 4 }
