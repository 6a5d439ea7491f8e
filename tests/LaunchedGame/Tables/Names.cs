namespace DBConfig;

/// <summary>Something that the game needs from a module of its own.</summary>
public static class Names
{
    public static string Hero => "Sprout";
}
