using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>Brings the game's data up to date, before anything of it is used.</summary>
sealed class AssetsTransitionState(IGameScene scene) : GameStateBase(scene, GameStateId.AssetsTransition)
{
    public override void OnEnter(StateCue cue)
    {
        WebGameProgressorAPI.Post(GAPoints.Event.AssetsTransitionState);
        gameScene.ChangeToState(GameStateId.Startup, null, ReservedAction.Terminate);
    }
}
