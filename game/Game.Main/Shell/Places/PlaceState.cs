using Engine;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The hero is in a place, from which a way leads to another one.</summary>
abstract class PlaceState(IGameScene scene, GameStateId id, GameStateId next) : GameStateBase(scene, id)
{
    World? _world;

    public override void OnEnter(StateCue cue)
    {
        _world = new GameObject("World").AddComponent<World>();
        _world.Begin(GetStateId(), next);
        Curtain.Raise();
    }

    public override void OnLeave(StateCue cue)
    {
        if (_world != null) _world.End();
        _world = null;
    }
}

/// <summary>The clearing, where the game begins and where its ways meet.</summary>
sealed class LobbyState(IGameScene scene) : PlaceState(scene, GameStateId.Lobby, GameStateId.World)
{
    public override void OnEnter(StateCue cue)
    {
        Morvek.Core.WebGameProgressor.Post(GAPoints.Event.LobbyState_OnEnter);
        base.OnEnter(cue);
    }
}

/// <summary>The pond behind the trees.</summary>
sealed class WorldState(IGameScene scene) : PlaceState(scene, GameStateId.World, GameStateId.Lobby);
