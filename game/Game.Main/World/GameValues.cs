namespace PlumeGame;

/// <summary>Single values of the game's tables.</summary>
sealed class GameValues : global::Plugins.AOT.ProjectAPIBridge.DBConfig.Global<GameValues>;
