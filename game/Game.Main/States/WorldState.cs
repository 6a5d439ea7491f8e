using Morvek.GameManager;

namespace PlumeGame;

/// <summary>A place beyond the clearing.</summary>
sealed class WorldState(IGameScene scene) : GameStateBase(scene, GameStateId.World);
