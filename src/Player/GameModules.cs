/// <summary>The compiled modules of the game, lowest first; types are looked up in them by name.</summary>
static class GameModules
{
    internal static readonly string[] Names =
    [
        "Morvek_Base",
        "Morvek_Core",
        "Morvek_Core.Extensions",
        "Morvek_Pylonix",
        "Plugins.AOT",
        "Assembly-Host-firstpass",
        "Assembly-Host",
    ];
}
