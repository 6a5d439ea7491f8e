using Engine;

namespace PlumeGame;

/// <summary>What one game adds to this folder, which is the same for every game and knows nothing else of it.</summary>
abstract class GameRules
{
    /// <summary>The game that is played.</summary>
    internal static readonly GameRules Own = new SampleRules();

    /// <summary>Sounds that have to be there in the moment that they are wanted; they are loaded while the game starts.</summary>
    internal virtual string[] FrequentSounds => [];

    /// <summary>Files with definitions of sounds beside the usual one, such as those that an update brought. The game reads them while it starts.</summary>
    internal virtual string[] SoundFiles => [];

    /// <summary>Once, before the first login: the game server sends what it knows of the player with the answer to it.</summary>
    internal virtual void ListenToServer() { }

    /// <summary>Registers the game's own windows, each by its class and the name of its template.</summary>
    internal virtual void AddWindows() { }

    /// <summary>The scene of the place that the state plays in. Its music and its ambience begin with the same name.</summary>
    internal abstract string SceneOf(GameStateId state);

    /// <summary>The name of that place for the player, who reads it on the way there; for the login that of the game.</summary>
    internal abstract string TitleOf(GameStateId state);

    /// <summary>Prepares the picture behind the login window; the object is destroyed when the login is over.</summary>
    internal virtual void ShowLogin(GameObject login) { }

    /// <summary>Whether everything is there without which the place cannot be played. If not, the player is asked whether to try again.</summary>
    internal virtual bool IsReadyFor(GameStateId state) => true;

    /// <summary>The player has come to a place, whose scene is open.</summary>
    internal abstract void Enter(GameStateId state);

    /// <summary>The player leaves it, before its scene closes.</summary>
    internal abstract void Leave();
}
