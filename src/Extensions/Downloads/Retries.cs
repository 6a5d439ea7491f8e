namespace Morvek.Modules.Downloader;

/// <summary>How often the client repeats a failed request before it gives up. Each number counts the attempts after the first one.</summary>
public static class Retries
{
    /// <summary>The list of resource versions and the manifest of a version. Repeated at once.</summary>
    public const int PatchList = 2;

    /// <summary>
    /// The files of an update: a batch repeats those that failed, and a failed batch is repeated as a whole, of which the player is told.
    /// </summary>
    public const int PatchFiles = 2;

    /// <summary>Lists of game servers.</summary>
    public const int ServerList = 3;

    /// <summary>The same while the player waits for it at the login.</summary>
    public const int ServerListAtLogin = 1;

    /// <summary>A bundle that only the server has.</summary>
    public const int NetworkBundle = 3;

    /// <summary>A package of further bundles. Each attempt may take twice the time of the one before.</summary>
    public const int ExpansionPackage = 4;
}
