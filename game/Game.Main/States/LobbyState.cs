/*
 * Makes the World object on entering, whose component builds the clearing, and only then raises
 * the curtain, so that the building stays hidden. Leaving destroys the object again.
 */
using Engine;
using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The clearing, where the game begins and where its ways meet.</summary>
sealed class LobbyState(IGameScene scene) : GameStateBase(scene, GameStateId.Lobby)
{
    World? _world;

    public override void OnEnter(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LobbyState_OnEnter);
        _world = new GameObject("World").AddComponent<World>();
        Curtain.Raise();
    }

    public override void OnLeave(StateCue cue)
    {
        if (_world != null) EngineObject.Destroy(_world.gameObject);
        _world = null;
    }
}
