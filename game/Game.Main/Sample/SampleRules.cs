using DBConfig;
using Engine;

namespace PlumeGame;

/// <summary>The sample game: a hero gathers acorns in a clearing and at a pond, and players hang wishes on lanterns.</summary>
sealed class SampleRules : GameRules
{
    /// <summary>The places, by their numbers in the table of places.</summary>
    const int Clearing = 1, Pond = 2;

    World? _world;

    internal override string[] FrequentSounds => ["Step", "Chime", "Rustle", "click_select"];
    internal override string[] SoundFiles => TreeLanterns.HasStars ? [TreeLanterns.StarSounds] : [];

    internal override void ListenToServer()
    {
        Basket.ListenToServer();
        Wishes.ListenToServer();
    }

    internal override void AddWindows() => GameWindows.Register<WishWindow>("Wish");

    internal override string SceneOf(GameStateId state) =>
        Maps.Get(state == GameStateId.World ? Pond : Clearing, ignoreError: false)?.Mapres ?? nameof(Clearing);

    internal override string TitleOf(GameStateId state) => state switch
    {
        GameStateId.Login => "Plume",
        GameStateId.World => Words.Choose("The pond behind the trees", "树林后的池塘"),
        _ => Words.Choose("The clearing", "林间空地"),
    };

    internal override void ShowLogin(GameObject login)
    {
        Evening.Fall(login, Dusk.Sunset).Greet();
        Sounds.Enter(nameof(Clearing));
    }

    internal override bool IsReadyFor(GameStateId state) => Models.IsThere(Hero.Template) && Models.IsThere(AcornCounter.Template);

    /// <summary>Each of the two places has a way to the other one.</summary>
    internal override void Enter(GameStateId state)
    {
        var world = new GameObject("World").AddComponent<World>();
        world.Begin(state, next: state == GameStateId.World ? GameStateId.Lobby : GameStateId.World);
        _world = world;
    }

    internal override void Leave()
    {
        if (_world != null) _world.End();
        _world = null;
    }
}
