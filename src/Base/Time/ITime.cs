namespace Morvek.Base;

/// <summary>A clock of its own, for what should not follow the game's.</summary>
public interface ITime
{
    float timeScale { get; }
    float deltaTime { get; }
    float fixedDeltaTime { get; }
    float time { get; }
    float unscaledTime { get; }
}
