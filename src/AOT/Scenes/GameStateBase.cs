using Morvek.GameManager;

namespace PlumeGame;

/// <summary>A state of the game, made by the scene of the game-logic module.</summary>
public abstract class GameStateBase(IGameScene mgr, GameStateId id) : IGameState
{
    protected readonly IGameScene m_gameStateManager = mgr;
    protected readonly GameStateId m_gameStateId = id;

    public IGameScene gameScene => m_gameStateManager;
    public GameStateId GetStateId() => m_gameStateId;
}
