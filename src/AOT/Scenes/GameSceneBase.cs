using System.Linq;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>A scene that knows its states by number. The game-logic module fills the table.</summary>
public abstract class GameSceneBase() : IGameScene(-1)
{
    protected IGameState?[] m_states = new IGameState?[(int)GameStateId.Count];

    public IGameState? GetLoadedState(GameStateId id) => m_states[(int)id];

    /// <summary>The current state when it is one, else the first of the table.</summary>
    public T? GetLoadedState<T>() where T : class => GetCurrentState() as T ?? m_states.OfType<T>().FirstOrDefault();

    protected override bool PushState(uint stateId, object? arg, ReservedAction action) => PushState(m_states[stateId], arg, action, false);
}
