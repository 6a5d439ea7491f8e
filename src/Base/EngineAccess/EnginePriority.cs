using Engine;

namespace Morvek.Base;

/// <summary>How urgent a load is: among the engine's operations, and for its threads.</summary>
public struct EnginePriority
{
    public static readonly EnginePriority Default;

    /// <summary>How the loads under way set the engine's speed. That is no wish of the game: loads that went by it would keep each other urgent.</summary>
    public static EngineUtils.BackgroundLoadingPriority.Key entryOfLoads;

    public int asyncPriority;
    int _threadPriority;

    /// <summary>As urgent as the game wants loads to be at each moment, not only when it begins.</summary>
    public bool followsGame { get; private set; }

    /// <summary>Kept as the distance from the normal level, so that an empty value means normal.</summary>
    public ThreadPriority threadPriority
    {
        readonly get => followsGame
            ? EngineUtils.BackgroundLoadingPriority.GetWithout(entryOfLoads) : (ThreadPriority)(_threadPriority + (int)ThreadPriority.Normal);
        set => (_threadPriority, followsGame) = (value - ThreadPriority.Normal, false);
    }

    /// <summary>For a load that has no priority of its own.</summary>
    public static EnginePriority current => new() { followsGame = true };

    public static EnginePriority GetCurrent(EnginePriority? given) => given ?? current;
}
