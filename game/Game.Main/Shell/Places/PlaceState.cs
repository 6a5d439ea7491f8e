using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The player is in a place.</summary>
abstract class PlaceState(IGameScene scene, GameStateId id) : GameStateBase(scene, id)
{
    public override void OnEnter(StateCue cue)
    {
        GameRules.Own.Enter(GetStateId());
        Curtain.Raise();
    }

    public override void OnLeave(StateCue cue) => GameRules.Own.Leave();
}

/// <summary>The first place after the login.</summary>
sealed class LobbyState(IGameScene scene) : PlaceState(scene, GameStateId.Lobby)
{
    public override void OnEnter(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LobbyState_OnEnter);
        base.OnEnter(cue);
    }
}

/// <summary>Where the ways from there lead.</summary>
sealed class WorldState(IGameScene scene) : PlaceState(scene, GameStateId.World);
