namespace PlumeGame;

/// <summary>The game's own tags, on those that the project leaves free.</summary>
public static class UserTags
{
    public const string Untagged = "Untagged";

    public static void Setup() { }
}
