using Engine;

namespace PlumeGame;

/// <summary>The sample game: a hero gathers acorns in a clearing and at a pond, and players hang wishes on lanterns.</summary>
sealed class SampleRules : GameRules
{
    /// <summary>The places, by the names of their scenes.</summary>
    internal const string Clearing = "Clearing", Pond = "Pond";

    World? _world;

    internal override string[] FrequentSounds => ["Step", "Chime", "Rustle", "click_select"];
    internal override string[] SoundFiles => TreeLanterns.HasStars ? [TreeLanterns.StarSounds] : [];

    internal override void ListenToServer()
    {
        Basket.ListenToServer();
        Wishes.ListenToServer();
    }

    internal override void AddWindows() => GameWindows.Register<WishWindow>("Wish");

    internal override string PlaceOf(GameStateId state) => state == GameStateId.World ? Pond : Clearing;

    internal override string TitleOf(string place) => place switch
    {
        Pond => Words.Choose("The pond behind the trees", "树林后的池塘"),
        _ => Words.Choose("The clearing", "林间空地"),
    };

    internal override void ShowLogin(GameObject login)
    {
        Evening.Fall(login, Dusk.Sunset).Greet();
        Sounds.Enter(Clearing);
        World.ForgetWay();
    }

    internal override bool IsReadyFor(string place) => Models.IsThere(Hero.Template) && Models.IsThere(AcornCounter.Template);

    /// <summary>Each of the two places has a way to the other one.</summary>
    internal override void Enter(string place)
    {
        var world = new GameObject("World").AddComponent<World>();
        world.Begin(place, next: place == Pond ? Clearing : Pond);
        _world = world;
    }

    internal override void Leave()
    {
        if (_world != null) _world.End();
        _world = null;
    }
}
