using Engine;

namespace Morvek.Base;

/// <summary>How urgent a load is: among the engine's operations, and for its threads.</summary>
public struct EnginePriority
{
    public static readonly EnginePriority Default;

    public int asyncPriority;
    int _threadPriority;

    /// <summary>Kept as the distance from the normal level, so that an empty value means normal.</summary>
    public ThreadPriority threadPriority
    {
        readonly get => (ThreadPriority)(_threadPriority + (int)ThreadPriority.Normal);
        set => _threadPriority = value - ThreadPriority.Normal;
    }

    public static EnginePriority current => new() { threadPriority = EngineUtils.BackgroundLoadingPriority.current };

    public static EnginePriority GetCurrent(EnginePriority? given) => given ?? current;
}
