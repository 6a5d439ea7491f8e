namespace PlumeGame;

/// <summary>The game's states; the numbers are their places in a scene's table.</summary>
public enum GameStateId
{
    None = -1,
    Default = 0,
    Update = 0,
    AssetsTransition = 1,
    Startup = 2,
    Login = 3,
    Lobby = 4,
    LevelLoading = 5,
    World = 6,
    Reservered = 7,
    Count = 8,
}
