using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>How a host reaches the network.</summary>
public sealed record NetworkProfile
{
    public NetworkReachability Reachability { get; init; } = NetworkReachability.ReachableViaLocalAreaNetwork;

    /// <summary>
    /// Host names that stand for servers on this computer, each with the port there. So the game's own configuration can name
    /// its servers before anyone knows which port they get.
    /// </summary>
    public IReadOnlyDictionary<string, int> LocalServers { get; init; } = new Dictionary<string, int>(StringComparer.OrdinalIgnoreCase);
}
