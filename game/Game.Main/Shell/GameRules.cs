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

    /// <summary>
    /// The place to which a state leads when nobody names one: <see cref="GameStateId.World"/> to that behind the first one, all others to the first,
    /// which is also seen behind the login. A place goes by the name of its scene, and its music and its ambience begin with that name.
    /// </summary>
    internal abstract string PlaceOf(GameStateId state);

    /// <summary>The name of a place for the player, who reads it on the way there.</summary>
    internal abstract string TitleOf(string place);

    /// <summary>Prepares the picture behind the login window; the object is destroyed when the login is over.</summary>
    internal virtual void ShowLogin(GameObject login) { }

    /// <summary>Whether everything is there without which the place cannot be played. If not, the player is asked whether to try again.</summary>
    internal virtual bool IsReadyFor(string place) => true;

    /// <summary>The player has come to a place, whose scene is open. From there <see cref="LevelLoadingState.GoTo"/> leads to any other.</summary>
    internal abstract void Enter(string place);

    /// <summary>The player leaves it, before its scene closes.</summary>
    internal abstract void Leave();
}
