namespace PlumeGame;

/// <summary>What developers can type into the console of a running game.</summary>
public static partial class ConsoleCommands
{
    /// <summary>1 while the game waits for an expansion package.</summary>
    public static int waitingForExpkgsStatus { get; set; } = -1;
}
