using Engine;
using Morvek.Core;
using Morvek.GameManager;

namespace PlumeGame;

/// <summary>The player is in a place. What happens there is up to the game's rules; the way to the settings, and the place's music, are always there.</summary>
abstract class PlaceState(IGameScene scene, GameStateId id) : GameStateBase(scene, id)
{
    GameObject? _settings;

    public override void OnEnter(StateCue cue)
    {
        string place = LevelLoadingState.Place;
        try
        {
            _settings = SettingsLeaf.Show();
            Sounds.Enter(place);
            GameRules.Own.Enter(place);
        }
        finally
        {
            // Also after a failure: then the player sees what there is, and has the settings.
            Curtain.Raise();
        }
    }

    public override void OnLeave(StateCue cue)
    {
        EngineObject.Destroy(_settings);
        GameRules.Own.Leave();
    }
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

/// <summary>All other places.</summary>
sealed class WorldState(IGameScene scene) : PlaceState(scene, GameStateId.World);
