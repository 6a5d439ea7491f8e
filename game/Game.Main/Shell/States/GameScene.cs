using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The states of the game. Each goes on to the next one by its number.</summary>
sealed class GameScene : GameSceneBase
{
    internal GameScene()
    {
        m_states[(int)GameStateId.AssetsTransition] = new AssetsTransitionState(this);
        m_states[(int)GameStateId.Startup] = new StartupState(this);
        m_states[(int)GameStateId.Login] = new LoginState(this);
        m_states[(int)GameStateId.Lobby] = new LobbyState(this);
        m_states[(int)GameStateId.LevelLoading] = new LevelLoadingState(this);
        m_states[(int)GameStateId.World] = new WorldState(this);
    }

    public override void OnEnterScene() => PushState(GameStateId.AssetsTransition, null, ReservedAction.Terminate);
}
