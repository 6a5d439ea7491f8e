using DBConfig;

namespace PlumeGame;

/// <summary>Which place each state of the game plays in.</summary>
static class Places
{
    const int Clearing = 1, Pond = 2;

    /// <summary>The name of the state's place, as scene and sounds have it.</summary>
    internal static string NameFor(GameStateId state)
    {
        int id = state == GameStateId.World ? Pond : Clearing;
        return Maps.Get(id, ignoreError: false)?.Mapres ?? nameof(Clearing);
    }

    /// <summary>What the player reads.</summary>
    internal static string TitleFor(GameStateId state) =>
        state == GameStateId.World ? Words.Choose("The pond behind the trees", "树林后的池塘") : Words.Choose("The clearing", "林间空地");
}
