using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Runs the one scene of the game, whose states are the game's course.</summary>
public sealed class GameSceneManager : IGameSceneManager, IGameSceneManagerAPI
{
    static readonly GameSceneManager s_instance = new();

    public static void ExportAPIs()
    {
        IGameSceneManagerAPI.Static.API_get_valid = static () => true;
        IGameSceneManagerAPI.Static.API_get_sharedInstance = IGameSceneManagerAPI.Static.API_get_sharedInstanceUnsafe = static () => s_instance;
        IGameSceneManagerAPI.Static.API_get_curScene = static () => s_instance.GetCurrentTickScene() as GameSceneBase;
        IGameSceneManagerAPI.Static.API_get_curStateId = static () =>
            (s_instance.GetCurrentTickScene()?.GetCurrentState() as GameStateBase)?.GetStateId() ?? GameStateId.None;
    }

    /// <summary>The scene is there from the first update on.</summary>
    public override void Initialize() => LaunchGameScene(new GameScene());

    public void OnApplicationPause(bool status) { }
    public void OnApplicationQuit() => Uninitialize();
}
