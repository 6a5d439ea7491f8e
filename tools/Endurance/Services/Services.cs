using System;
using System.Collections.Generic;
using System.Linq;

namespace Endurance;

/// <summary>
/// Each service of the game fails in each way, during a first start and while somebody plays. The player can read what is wrong, no frame hangs,
/// and the game goes on when the service is back.
/// </summary>
static class Services
{
    static readonly Service[] s_all =
    [
        new("versions", ["cdn.plume.test"], static question => question.Contains("Versioning") || question.Contains("AssetsVersion")),
        new("downloads", ["cdn.plume.test"], static question => question.Contains("/AssetBundles/") || question.Contains("/Sound/")),
        new("server list", ["cdn.plume.test"], static question => question.Contains("ServerList")),
        new("accounts", ["accounts.plume.test"]),
        new("game server", ["game.plume.test", "game.plume.test:8010"]) { IsWeb = false },
        new("text check", ["check.plume.test"]),
        new("beacons", ["beacons.plume.test", "collector.plume.test:8080"]),
        new("uploads", ["logs.plume.test"]),
    ];

    internal static IEnumerable<string> Run(int atOnce, string only)
    {
        var all = from service in s_all
                  from failure in (Failure[])[Failure.Silent, Failure.Slow, Failure.Closed, Failure.Nonsense]
                  select ($"{service.Name}, {failure}", (service, failure));
        return Game.PlayAll(all, only, atOnce, static one => new FailingGame(one.service, one.failure).Play());
    }
}

/// <param name="Concerns">Which requests fail, by their first line; null for all.</param>
sealed record Service(string Name, string[] Hosts, Func<string, bool>? Concerns = null)
{
    internal bool IsWeb { get; init; } = true;
}
