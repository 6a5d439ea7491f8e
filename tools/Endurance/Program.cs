using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.Linq;
using Endurance;

string only = args.ElementAtOrDefault(2) ?? "";

// Each check returns the faults that it finds, one text for each.
(string Name, string Amount, int Usual, Func<int, IEnumerable<string>> Run)[] checks =
[
    ("play", "minutes", 30, LongPlay.Run),
    ("way", "ways", 3, Ways.Run),
    ("rest", "seconds in each place", 60, Rests.Run),
    ("pictures", "seconds for each", 10, Pictures.Run),
    ("start", "starts", 9, Starts.Run),
    ("update", "files", 1000, Updates.Run),
    ("versions", "store versions", 4, StoreVersions.Run),
    ("data", "games at once", 3, atOnce => HostileData.Run(atOnce, only)),
    ("login", "logins", 9, Logins.Run),
    ("maintenance", "times", 4, Maintenance.Run),
    ("kills", "kills", 100, kills => Kills.Run(kills, only)),
    ("services", "games at once", 3, atOnce => Services.Run(atOnce, only)),
    ("files", "games at once", 3, atOnce => DamagedFiles.Run(atOnce, only)),
    ("frames", "rounds", 5, rounds => HostileFrames.Run(rounds, only)),
];

var check = checks.FirstOrDefault(check => check.Name == args.FirstOrDefault());
int amount = check.Usual;
if (check.Run == null || args.Length > 3
    || (args.Length > 1 && (!int.TryParse(args[1], NumberStyles.None, CultureInfo.InvariantCulture, out amount) || amount == 0)))
{
    Console.Error.WriteLine("Usage: dotnet run -c Release --project tools/Endurance -- CHECK [AMOUNT [CASE]]");
    foreach (var (name, unit, usual, _) in checks) Console.Error.WriteLine($"  {name} [{usual} {unit}]");
    Console.Error.WriteLine("""
        To see a fault again, give the name with which it begins, or a part of it: services 1 "uploads, Slow".
        Kills go by the moment: kills 10 4.2 kills ten games, each after 4.2 seconds.
        With the variable NOBUILD the game is taken as it was built last.
        """);
    return 2;
}

if (Environment.GetEnvironmentVariable("NOBUILD") == null) Game.Build();
var clock = Stopwatch.StartNew();
int faults = 0;
foreach (string fault in check.Run(amount))
{
    faults++;
    Console.WriteLine($"FAULT: {fault}");
}
Console.WriteLine($"{check.Name}: {faults} faults in {clock.Elapsed:hh\\:mm\\:ss}");
return faults == 0 ? 0 : 1;
